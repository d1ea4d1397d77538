#pragma once
#include "code/玩家数据/玩家数据状态.h"

class DailyRefreshTicketShopItem;

struct 每日铜币结果 : 玩家数据结果 {
	std::string claim_date; // the day of this claim; only one claim a day is possible
};

struct 每日次数结果 : 玩家数据结果 {
	std::int64_t claim_count = 0, remaining_count = 0; // claims made today, including this one, and claims left
};

// What the shop gives the player every day: copper, chests, crystals and refresh tickets. The cards in the shop decide
// the amounts and show the advertisements; this class checks the limits. Each count is stored with its date, so a new
// day needs no reset.
class 每日补给 : public virtual 玩家数据状态 {
public:
	Signal<bool> 每日渡鸦铜币领取状态变化;                       // 是否今日已领取
	Signal<std::int64_t, std::int64_t> 每日宝箱领取状态变化;     // 已领取次数, 剩余次数
	Signal<std::int64_t, std::int64_t> 每日奇迹宝石领取状态变化; // 已领取次数, 剩余次数
	Signal<std::int64_t, std::int64_t> 商店刷新券数量变化;       // 当前数量, 变化数量
	Signal<bool, std::int64_t> 商店刷新券购买状态变化;           // 是否广告获得, 已购买次数
	Signal<> 积累刷新次数变化;

	// Copper: once a day.
	bool 是否今日已领取渡鸦铜币() const;
	每日铜币结果 尝试领取每日渡鸦铜币(std::int64_t 数量);

	// Chests: three a day. The first is free, the others cost an advertisement each.
	std::int64_t 获取每日宝箱今日领取次数() const;
	每日次数结果 尝试领取每日宝箱渡鸦铜币(std::int64_t 数量, bool 是否广告领取, std::int64_t 奇迹晶石数量 = 0);

	// Crystals: five times a day, for an advertisement each.
	std::int64_t 获取每日奇迹宝石今日领取次数() const;
	每日次数结果 尝试领取每日奇迹宝石(std::int64_t 数量, bool 是否广告领取);

	// Tickets are kept until they are used in a run. Each day the player can buy only some for copper
	// and some for advertisements.
	std::int64_t 获取商店刷新券数量() const { return 数据().商店刷新券数量; }
	std::int64_t 获取商店刷新券今日购买次数(bool 是否广告获得) const;
	玩家数据结果 尝试购买商店刷新券(const DailyRefreshTicketShopItem& 商品);

	// Refreshes of what a run offers. One ticket or video gives several, and all panels of offers use this common
	// stock.
	std::int64_t 获取积累刷新次数() const { return 数据().积累刷新次数; }
	玩家数据结果 尝试用刷新券换刷新(std::int64_t 次数);
	玩家数据结果 增加积累刷新次数(std::int64_t 次数);
	玩家数据结果 尝试消耗积累刷新次数();
	std::int64_t 获取已用刷新次数() const { return 数据().已用刷新次数; }
	玩家数据结果 退还刷新(std::int64_t 用到); // gives back all refreshes that were spent since 获取已用刷新次数 was this

protected:
	// Sends all signals above, after a cloud record has replaced everything.
	void 播报补给变化(std::int64_t 之前刷新券数量);

private:
	玩家数据结果 改变积累刷新次数(Id 成功原因, std::int64_t 变化, 长期玩家数据改动 改动 = {});
	std::int64_t 今日次数(const std::string& 日期, std::int64_t 次数) const { return 日期 == 今日() ? 次数 : 0; }
};
