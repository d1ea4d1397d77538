#pragma once
#include "code/shop_item/补给/每日奖励商品.h"

// A fixed number of miracle crystals, which can be claimed a few times each day.
class DailyGemShopItem : public 每日奖励商品 {
public:
	DailyGemShopItem();

	bool 是否配置有效() const { return 奇迹晶石数量 > 0; }
	Res<DailyGemShopItem> 创建奖励结果() const; // null when the settings are wrong
	std::string 获取奖励描述() const override { return 填入数量(描述格式, 已获得奇迹晶石数量); }

	int 奇迹晶石数量 = 1;

	FIELDS(DailyGemShopItem, 每日奖励商品, 奇迹晶石数量)
};
