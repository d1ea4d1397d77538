#include "code/物品/relic_drop_pool_data.h"

DEFINE_FIELDS(RelicDropPoolData)
