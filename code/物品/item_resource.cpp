#include "code/物品/item_resource.h"

DEFINE_FIELDS(ItemResource, field_range("最大堆叠数量", 1, 999999))
