#pragma once
#include "code/站点/chest_pool_data.h"

class ChestRewardData;
class 宝箱奖励控制器;

// The weight of each rarity.
class ChestRarityWeightData : public Resource {
public:
	double 获取权重(稀有度 品质) const;

	double 白色 = 0, 绿色 = 0, 蓝色 = 0, 紫色 = 0, 金色 = 0, 红色 = 0;

	FIELDS(ChestRarityWeightData, Resource, 白色, 绿色, 蓝色, 紫色, 金色, 红色)
};

// One kind of reward. A chest draws the kind first, then the rarity, then the item.
struct ChestCategoryRuleData {
	奖励类别 奖励大类 = 奖励类别::经济物;
	double 大类权重 = 1;
	Res<ChestRarityWeightData> 品质权重; // null: only the items' own weights count, whatever their rarity
	int 最小数量 = 1, 最大数量 = 1;

	bool 接受(const 宝箱候选& 候选) const;

	STRUCT_FIELDS(ChestCategoryRuleData, 奖励大类, 大类权重, 品质权重, 最小数量, 最大数量)
};

// Used while the run hasn't had a red item of this kind yet. 概率 is the chance that the chest offers exactly one such
// item. In all other cases the chest offers none.
struct 宝箱红色保底 {
	奖励类别 类别;
	double 概率;
};

// The rules for the rewards of a chest.
class ChestRewardProfileData : public Resource {
public:
	// Draws rewards, all of them different. Returns fewer than 奖励数量 if there aren't enough. A 随机种子 below 0
	// means a new seed for each call. Each refresh makes rare items more likely.
	std::vector<Res<ChestRewardData>> 生成奖励(const ItemDic& 目录, std::int64_t 随机种子, int 刷新次数 = 0,
	                                           std::optional<宝箱红色保底> 保底 = {}) const;
	// Makes the controller that draws the rewards of one opened chest and keeps them.
	virtual std::unique_ptr<宝箱奖励控制器> 创建控制器() const;

	Id 宝箱标识; // decides the opening sound, and whether the chest is an altar
	std::string 显示名称 = "宝箱";
	int 奖励数量 = 3;
	Res<ChestPoolData> 基础池;
	std::vector<ChestCategoryRuleData> 分类规则;
	bool 允许多个圣遗物或奇迹物 = false; // false: at most one relic or miracle item
	std::vector<Id> 禁用物品标识;
	double 每次刷新高品质权重增幅 = 0.1; // 0.1: each refresh adds 10 % to the weight of rarer items

	FIELDS(ChestRewardProfileData, Resource, 宝箱标识, 显示名称, 奖励数量, 基础池, 分类规则, 允许多个圣遗物或奇迹物,
	       禁用物品标识, 每次刷新高品质权重增幅)
};
