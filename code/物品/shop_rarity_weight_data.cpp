#include "code/物品/shop_rarity_weight_data.h"

DEFINE_FIELDS(ShopRarityWeightData, field_range("权重", 0, 1e9))
