#pragma once
#include "code/物品/物品定义.h"

// The weight of a rarity when items are drawn.
struct ShopRarityWeightData {
	稀有度 品质 = 稀有度::白色;
	double 权重 = 0;
	STRUCT_FIELDS(ShopRarityWeightData, 品质, 权重)
};

// Returns the weight of that rarity; 0 if the list doesn't have it.
double 查找品质权重(std::span<const ShopRarityWeightData> 列表, 稀有度 品质);
