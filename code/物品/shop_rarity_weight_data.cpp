#include "code/物品/shop_rarity_weight_data.h"

DEFINE_FIELDS(ShopRarityWeightData, field_range("权重", 0, 1e9))

double 查找品质权重(std::span<const ShopRarityWeightData> 列表, 稀有度 品质) {
	auto 行 = std::ranges::find(列表, 品质, &ShopRarityWeightData::品质);
	return 行 == 列表.end() ? 0 : 行->权重;
}
