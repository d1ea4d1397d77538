#include "code/玩家数据/每日补给.h"
#include "code/shop_item/补给/daily_refresh_ticket_shop_item.h"

// --- Copper

bool 每日补给::是否今日已领取渡鸦铜币() const { return 数据().每日渡鸦铜币最后领取日期 == 今日(); }

每日铜币结果 每日补给::尝试领取每日渡鸦铜币(std::int64_t 数量) {
	if (数量 <= 0) return {拒绝("invalid_amount")};
	if (是否今日已领取渡鸦铜币()) return {拒绝("already_claimed_today"), 今日()};
	长期玩家数据改动 改动;
	改动.每日渡鸦铜币最后领取日期 = 今日();
	auto 结果 = 保存("daily_claimed", std::move(改动), {.渡鸦铜币 = 数量});
	if (!结果) return {结果};
	每日渡鸦铜币领取状态变化(true);
	return {结果, 数据().每日渡鸦铜币最后领取日期};
}

// --- Chests

std::int64_t 每日补给::获取每日宝箱今日领取次数() const {
	return 今日次数(数据().每日宝箱最后领取日期, 数据().每日宝箱已领取次数);
}

每日次数结果 每日补给::尝试领取每日宝箱渡鸦铜币(std::int64_t 数量, bool 是否广告领取, std::int64_t 奇迹晶石数量) {
	auto 次数 = 获取每日宝箱今日领取次数();
	auto 附次数 = [&](玩家数据结果 结果) -> 每日次数结果 { return {结果, 次数, 长期档案::每日宝箱上限 - 次数}; };
	if (数量 <= 0 || 奇迹晶石数量 < 0) return 附次数(拒绝("invalid_amount"));
	if (次数 >= 长期档案::每日宝箱上限) return 附次数(拒绝("daily_chest_limit_reached"));
	if (次数 == 0 && 是否广告领取) return 附次数(拒绝("free_claim_unavailable"));
	if (次数 > 0 && !是否广告领取) return 附次数(拒绝("ad_required"));

	长期玩家数据改动 改动;
	改动.每日宝箱最后领取日期 = 今日();
	改动.每日宝箱已领取次数 = 次数 + 1;
	auto 结果 = 保存("daily_chest_claimed", std::move(改动), {数量, 奇迹晶石数量});
	if (!结果) return 附次数(结果);
	次数++;
	每日宝箱领取状态变化(次数, 长期档案::每日宝箱上限 - 次数);
	return 附次数(结果);
}

// --- Crystals

std::int64_t 每日补给::获取每日奇迹宝石今日领取次数() const {
	return 今日次数(数据().每日奇迹宝石最后领取日期, 数据().每日奇迹宝石已领取次数);
}

每日次数结果 每日补给::尝试领取每日奇迹宝石(std::int64_t 数量, bool 是否广告领取) {
	auto 次数 = 获取每日奇迹宝石今日领取次数();
	auto 附次数 = [&](玩家数据结果 结果) -> 每日次数结果 { return {结果, 次数, 长期档案::每日奇迹宝石上限 - 次数}; };
	if (数量 <= 0) return 附次数(拒绝("invalid_amount"));
	if (次数 >= 长期档案::每日奇迹宝石上限) return 附次数(拒绝("daily_gem_limit_reached"));
	if (!是否广告领取) return 附次数(拒绝("ad_required"));

	长期玩家数据改动 改动;
	改动.每日奇迹宝石最后领取日期 = 今日();
	改动.每日奇迹宝石已领取次数 = 次数 + 1;
	auto 结果 = 保存("daily_gem_claimed", std::move(改动), {.奇迹晶石 = 数量});
	if (!结果) return 附次数(结果);
	次数++;
	每日奇迹宝石领取状态变化(次数, 长期档案::每日奇迹宝石上限 - 次数);
	return 附次数(结果);
}

// --- Refresh tickets

std::int64_t 每日补给::获取商店刷新券今日购买次数(bool 是否广告获得) const {
	auto& 数据 = this->数据();
	return 是否广告获得 ? 今日次数(数据.商店刷新券广告购买日期, 数据.商店刷新券广告购买次数)
	                    : 今日次数(数据.商店刷新券铜币购买日期, 数据.商店刷新券铜币购买次数);
}

玩家数据结果 每日补给::尝试购买商店刷新券(const DailyRefreshTicketShopItem& 商品) {
	if (!商品.是否配置有效()) return 拒绝("invalid_refresh_ticket_purchase");
	bool 广告 = 商品.是否广告获得;
	auto 次数 = 获取商店刷新券今日购买次数(广告);
	std::int64_t 价格 = 广告 ? 0 : 商品.渡鸦铜币价格, 数量 = 0;
	if (次数 >= 商品.每日限定次数) return 拒绝("daily_refresh_ticket_limit_reached");
	if (价格 > 获取渡鸦铜币数量()) return 拒绝("insufficient_raven_copper");
	if (__builtin_add_overflow(获取商店刷新券数量(), 商品.发放刷新券数量, &数量))
		return 拒绝("refresh_ticket_overflow");

	长期玩家数据改动 改动;
	改动.商店刷新券数量 = 数量;
	(广告 ? 改动.商店刷新券广告购买日期 : 改动.商店刷新券铜币购买日期) = 今日();
	(广告 ? 改动.商店刷新券广告购买次数 : 改动.商店刷新券铜币购买次数) = 次数 + 1;
	auto 结果 = 保存("refresh_ticket_purchased", std::move(改动), {.渡鸦铜币 = -价格});
	if (!结果) return 结果;
	商店刷新券数量变化(数量, 商品.发放刷新券数量);
	商店刷新券购买状态变化(广告, 次数 + 1);
	return 结果;
}

// --- Refreshes

玩家数据结果 每日补给::尝试用刷新券换刷新(std::int64_t 次数) {
	if (获取商店刷新券数量() == 0) return 拒绝("no_refresh_ticket");
	长期玩家数据改动 改动;
	改动.商店刷新券数量 = 获取商店刷新券数量() - 1;
	auto 结果 = 改变积累刷新次数("refresh_ticket_consumed", 次数, std::move(改动));
	if (结果) 商店刷新券数量变化(获取商店刷新券数量(), -1);
	return 结果;
}

玩家数据结果 每日补给::增加积累刷新次数(std::int64_t 次数) { return 改变积累刷新次数("refreshes_earned", 次数); }

玩家数据结果 每日补给::尝试消耗积累刷新次数() {
	if (获取积累刷新次数() == 0) return 拒绝("no_refresh");
	长期玩家数据改动 改动;
	改动.已用刷新次数 = 获取已用刷新次数() + 1;
	return 改变积累刷新次数("refresh_spent", -1, std::move(改动));
}

玩家数据结果 每日补给::退还刷新(std::int64_t 用到) {
	if (用到 >= 获取已用刷新次数()) return 答复(true, "nothing_spent");
	const auto 次数 = 获取已用刷新次数() - 用到;
	长期玩家数据改动 改动;
	改动.已用刷新次数 = 用到;
	return 改变积累刷新次数("refreshes_returned", 次数, std::move(改动));
}

玩家数据结果 每日补给::改变积累刷新次数(Id 成功原因, std::int64_t 变化, 长期玩家数据改动 改动) {
	std::int64_t 次数 = 0;
	if (__builtin_add_overflow(获取积累刷新次数(), 变化, &次数)) return 拒绝("refresh_overflow");
	改动.积累刷新次数 = 次数;
	auto 结果 = 保存(成功原因, std::move(改动));
	if (结果) 积累刷新次数变化();
	return 结果;
}

void 每日补给::播报补给变化(std::int64_t 之前刷新券数量) {
	商店刷新券数量变化(获取商店刷新券数量(), 获取商店刷新券数量() - 之前刷新券数量);
	每日渡鸦铜币领取状态变化(是否今日已领取渡鸦铜币());
	auto 宝箱 = 获取每日宝箱今日领取次数(), 宝石 = 获取每日奇迹宝石今日领取次数();
	每日宝箱领取状态变化(宝箱, 长期档案::每日宝箱上限 - 宝箱);
	每日奇迹宝石领取状态变化(宝石, 长期档案::每日奇迹宝石上限 - 宝石);
	for (bool 广告 : {false, true}) 商店刷新券购买状态变化(广告, 获取商店刷新券今日购买次数(广告));
}
