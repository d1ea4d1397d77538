#pragma once
#include "code/物品/物品定义.h"

// How often things of a rarity are drawn, in comparison with the others.
struct ShopRarityWeightData {
	稀有度 品质 = 稀有度::白色;
	double 权重 = 0;
	STRUCT_FIELDS(ShopRarityWeightData, 品质, 权重)
};

// The weight in the first row for that rarity; 0 if there is none.
double 查找品质权重(std::span<const ShopRarityWeightData> 列表, 稀有度 品质);
