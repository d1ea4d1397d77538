/*
 * Registers the fields of the gold item, with 0 to 999999999 as the range for its amount.
 */
#include "code/物品/gold_resource.h"

DEFINE_FIELDS(GoldResource, field_range("金币数量", 0, 999999999))
