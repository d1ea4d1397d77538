/*
 * Registers the relic pool, whose fields all come from 掉落池.
 */
#include "code/掉落/relic_drop_pool_data.h"

DEFINE_FIELDS(RelicDropPoolData)
