#pragma once
#include "code/save_system/每日任务数据.h"

// The part of the profile that PlayerData uses. Dates are local ones, written 2026-09-06; an empty one means never.
// There are two forms of it:
//
// 长期玩家数据 has all stored values; missing ones have their defaults, wrong ones are corrected.
//
// 长期玩家数据改动 is one write: values that are set in it replace the stored ones, all others stay.
//
//     长期玩家数据改动 改动;
//     改动.渡鸦铜币数量 = 新数量;
//     auto 结果 = 档案->保存长期玩家数据(改动);
template <template <class> class 形式> struct 长期玩家数据字段 {
	形式<std::int64_t> 渡鸦铜币数量{};
	形式<std::int64_t> 奇迹晶石数量{};
	// Permanent goods: unlocked ones have a level of at least 1, others are missing.
	形式<std::map<Id, std::int64_t>> 商品等级{};

	形式<std::string> 每日渡鸦铜币最后领取日期{};
	形式<std::string> 每日宝箱最后领取日期{};
	形式<std::int64_t> 每日宝箱已领取次数{};
	形式<std::string> 每日奇迹宝石最后领取日期{};
	形式<std::int64_t> 每日奇迹宝石已领取次数{};

	形式<std::int64_t> 商店刷新券数量{};
	// How many times the player can still refresh what a run offers. Tickets and videos add to this number.
	形式<std::int64_t> 积累刷新次数{};
	形式<std::int64_t> 已用刷新次数{}; // not counting those given back; each checkpoint keeps this number
	形式<std::string> 商店刷新券铜币购买日期{};
	形式<std::int64_t> 商店刷新券铜币购买次数{};
	形式<std::string> 商店刷新券广告购买日期{};
	形式<std::int64_t> 商店刷新券广告购买次数{};

	// The days on which the player last tapped these entries. A tap removes the entry's red dot until the next day.
	形式<std::string> 每日商店菜单点击日期{};
	形式<std::string> 每日补给入口点击日期{};

	形式<std::vector<std::string>> 已结算本局奖励标识{}; // runs whose permanent currencies were granted; sorted
	形式<std::vector<std::string>> 已使用兑换码{};       // sorted
	形式<std::vector<std::string>> 已通关难度标识{};
	// Sorted. Dates after today are kept: these days were really played, but the clock is wrong now or was wrong then.
	形式<std::vector<std::string>> 已游玩日期列表{};
	形式<std::int64_t> 贸易小车开始时间戳{};
	形式<std::int64_t> 贸易小车随机种子{};
	形式<std::int64_t> 圣女祈福冷却剩余秒数{};
	形式<每日任务数据> 每日任务{};

	bool operator==(const 长期玩家数据字段&) const = default;
};

using 长期玩家数据 = 长期玩家数据字段<std::type_identity_t>;
using 长期玩家数据改动 = 长期玩家数据字段<std::optional>;

// The name of the rule that the change breaks; empty if the change may be written.
Id 不合规则(const 长期玩家数据改动& 改动);
