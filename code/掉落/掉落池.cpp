#include "code/掉落/掉落池.h"

DEFINE_FIELDS(掉落池, field_range("默认掉落概率", 0, 1))
DEFINE_FIELDS(RelicDropPoolData)
DEFINE_FIELDS(MiracleDropPoolData)
