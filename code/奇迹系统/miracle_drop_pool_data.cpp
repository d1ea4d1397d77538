#include "code/奇迹系统/miracle_drop_pool_data.h"

DEFINE_FIELDS(MiracleDropPoolData)
