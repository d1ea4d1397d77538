#pragma once
#include "code/shop_item/补给/每日奖励商品.h"

class Random;

// A daily chest: some raven copper and, with luck, one or two miracle crystals.
class DailyChestCoinShopItem : public 每日奖励商品 {
public:
	DailyChestCoinShopItem();

	bool 是否配置有效() const;
	Res<DailyChestCoinShopItem> 抽取奖励(Random& 随机) const; // null when the settings are wrong
	std::string 获取奖励描述() const override;

	std::vector<int> 渡鸦铜币数量列表; // the amounts that a chest can contain
	std::vector<double> 数量权重列表;  // their weights, in the same order
	double 奇迹宝石1个概率 = 0.1;
	double 奇迹宝石2个概率 = 0.04;

	std::int64_t 已获得渡鸦铜币数量 = 0; // how much copper the chest contains; only set by 抽取奖励

	FIELDS(DailyChestCoinShopItem, 每日奖励商品, 渡鸦铜币数量列表, 数量权重列表, 奇迹宝石1个概率, 奇迹宝石2个概率)
};
