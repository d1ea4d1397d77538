#pragma once
#include "code/save_system/每日任务数据.h"

// The part of the profile that PlayerData holds in memory: what SaveManager read, completed and cleaned. Dates are local
// ones, written 2026-09-06; an empty one means never.
struct 长期玩家数据 {
	std::int64_t 渡鸦铜币数量 = 0;
	std::int64_t 奇迹晶石数量 = 0;
	std::map<Id, std::int64_t> 商品等级; // permanent goods; unlocked ones have a level of at least 1, all others are missing

	std::string 每日渡鸦铜币最后领取日期;
	std::string 每日宝箱最后领取日期;
	std::int64_t 每日宝箱已领取次数 = 0;
	std::string 每日奇迹宝石最后领取日期;
	std::int64_t 每日奇迹宝石已领取次数 = 0;

	std::int64_t 商店刷新券数量 = 0;
	std::string 商店刷新券铜币购买日期;
	std::int64_t 商店刷新券铜币购买次数 = 0;
	std::string 商店刷新券广告购买日期;
	std::int64_t 商店刷新券广告购买次数 = 0;

	std::string 每日商店菜单点击日期;
	std::string 每日补给入口点击日期;

	std::vector<std::string> 已结算本局奖励标识; // sorted; run ids whose permanent currencies were granted
	std::vector<std::string> 已游玩日期列表;     // sorted
	std::int64_t 贸易小车开始时间戳 = 0;
	std::int64_t 贸易小车随机种子 = 0;
	std::int64_t 圣女祈福冷却剩余秒数 = 0;
	每日任务数据 每日任务;

	bool operator==(const 长期玩家数据&) const = default;
};

// One write of the profile: what is set here replaces what is stored, everything else stays.
//
//     长期玩家数据改动 改动;
//     改动.渡鸦铜币数量 = 新数量;
//     if (auto 结果 = 档案->保存长期玩家数据(改动); !结果) return …;
//     _渡鸦铜币数量 = 新数量;
struct 长期玩家数据改动 {
	std::optional<std::int64_t> 渡鸦铜币数量;
	std::optional<std::int64_t> 奇迹晶石数量;
	std::optional<std::map<Id, std::int64_t>> 商品等级;

	std::optional<std::string> 每日渡鸦铜币最后领取日期;
	std::optional<std::string> 每日宝箱最后领取日期;
	std::optional<std::int64_t> 每日宝箱已领取次数;
	std::optional<std::string> 每日奇迹宝石最后领取日期;
	std::optional<std::int64_t> 每日奇迹宝石已领取次数;

	std::optional<std::int64_t> 商店刷新券数量;
	std::optional<std::string> 商店刷新券铜币购买日期;
	std::optional<std::int64_t> 商店刷新券铜币购买次数;
	std::optional<std::string> 商店刷新券广告购买日期;
	std::optional<std::int64_t> 商店刷新券广告购买次数;

	std::optional<std::string> 每日商店菜单点击日期;
	std::optional<std::string> 每日补给入口点击日期;

	std::optional<std::vector<std::string>> 已结算本局奖励标识;
	std::optional<std::vector<std::string>> 已游玩日期列表;
	std::optional<std::int64_t> 贸易小车开始时间戳;
	std::optional<std::int64_t> 贸易小车随机种子;
	std::optional<std::int64_t> 圣女祈福冷却剩余秒数;
	std::optional<每日任务数据> 每日任务;
};
