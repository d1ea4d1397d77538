#pragma once
#include "engine/core/resource.h"

// Refresh tickets, for copper or for an advertisement.
class DailyRefreshTicketShopItem : public Resource {
public:
	bool 是否配置有效() const { return 每日限定次数 > 0 && 发放刷新券数量 > 0 && 渡鸦铜币价格 >= 0; }

	int 每日限定次数 = 1;
	int 发放刷新券数量 = 1;
	int 渡鸦铜币价格 = 0; // not charged if 是否广告获得 is true
	bool 是否广告获得 = false;

	FIELDS(DailyRefreshTicketShopItem, Resource, 每日限定次数, 发放刷新券数量, 渡鸦铜币价格, 是否广告获得)
};
