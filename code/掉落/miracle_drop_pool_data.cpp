/*
 * Registers the pool type, which adds no fields to those of 掉落池.
 */
#include "code/掉落/miracle_drop_pool_data.h"

DEFINE_FIELDS(MiracleDropPoolData)
