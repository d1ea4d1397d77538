#pragma once
#include "code/物品/shop_rarity_weight_data.h"

// A pool from which an enemy may drop one item. Each item is drawn with the weight of its rarity, so a rarity with many
// items is drawn more often.
class 掉落池 : public Resource {
public:
	double 获取默认掉落概率() const { return 默认掉落概率; }
	double 获取品质权重(稀有度 品质) const { return 查找品质权重(品质权重列表, 品质); }

	Id 池标识;
	std::string 显示名称;
	double 默认掉落概率 = 0.005;
	std::vector<ShopRarityWeightData> 品质权重列表;

	FIELDS(掉落池, Resource, 池标识, 显示名称, 默认掉落概率, 品质权重列表)

protected:
	掉落池() = default;
};

// The pool of relics. The table 圣遗物阶段掉落概率 lists some stages of a run, each with a chance. In these stages that
// chance replaces the pool's own.
class RelicDropPoolData : public 掉落池 {
	FIELDS(RelicDropPoolData, 掉落池)
};

class MiracleDropPoolData : public 掉落池 {
	FIELDS(MiracleDropPoolData, 掉落池)
};
