#include "code/商店/shop_pool_entry_data.h"

DEFINE_FIELDS(ShopPoolEntryData, field_range("基础权重", 0, 1e9), field_range("最低事件等级", 1, 1e6),
              field_range("最高事件等级", -1, 999))
DEFINE_FIELDS(ItemPackData)
