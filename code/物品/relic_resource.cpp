#include "code/物品/relic_resource.h"

DEFINE_FIELDS(RelicResource)
