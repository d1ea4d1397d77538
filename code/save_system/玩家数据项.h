#pragma once
#include "code/save_system/长期玩家数据.h"
#include "engine/core/value.h"

// How the player's data are stored: the profile and the cloud record have the same keys. One list of entries serves
// reading, writing and changing: each entry is a key and a function that finds its member in the struct.
#define 档案项(键, 成员) 访问(键, [](auto& 数据) -> decltype(auto) { return (数据.成员); });
template <class 访问者> void 每种货币(访问者 访问) {
	档案项("raven_copper", 渡鸦铜币数量)
	档案项("miracle_crystal", 奇迹晶石数量)
}
// Everything in the cloud record except the currencies.
template <class 访问者> void 每项随身数据(访问者 访问) {
	档案项("shop_item_levels", 商品等级)
	档案项("daily_raven_copper_last_claim_date", 每日渡鸦铜币最后领取日期)
	档案项("daily_chest_last_claim_date", 每日宝箱最后领取日期)
	档案项("daily_chest_claim_count", 每日宝箱已领取次数)
	档案项("daily_gem_last_claim_date", 每日奇迹宝石最后领取日期)
	档案项("daily_gem_claim_count", 每日奇迹宝石已领取次数)
	档案项("shop_refresh_ticket_count", 商店刷新券数量)
	档案项("shop_refresh_ticket_coin_date", 商店刷新券铜币购买日期)
	档案项("shop_refresh_ticket_coin_count", 商店刷新券铜币购买次数)
	档案项("shop_refresh_ticket_ad_date", 商店刷新券广告购买日期)
	档案项("shop_refresh_ticket_ad_count", 商店刷新券广告购买次数)
	档案项("settled_run_reward_ids", 已结算本局奖励标识)
	档案项("play_day_dates", 已游玩日期列表)
	档案项("daily_shop_menu_pressed_date", 每日商店菜单点击日期)
	档案项("daily_supply_entry_pressed_date", 每日补给入口点击日期)
	档案项("trade_cart_started_unix", 贸易小车开始时间戳)
	档案项("trade_cart_reward_seed", 贸易小车随机种子)
	档案项("saint_blessing_remaining_seconds", 圣女祈福冷却剩余秒数)
	档案项("daily_tasks", 每日任务)
	档案项("cleared_difficulty_ids", 已通关难度标识)
	档案项("used_redeem_codes", 已使用兑换码)
}

// Unlocked goods are also stored in a list of their own, since older records have no levels for them.
inline constexpr std::string_view 已解锁商品键 = "unlocked_shop_item_ids";
void 补上已解锁商品(std::map<Id, std::int64_t>& 商品等级, const Value& 标识列表);
Value 写出已解锁商品(const std::map<Id, std::int64_t>& 商品等级);

// A number without its fraction; empty if the value isn't a number or is too large.
std::optional<std::int64_t> 整数形式(const Value& 值);

// A value of another type is read as 0, false or empty.
void 读入(std::int64_t& 到, const Value& 值);
void 读入(bool& 到, const Value& 值);
void 读入(std::string& 到, const Value& 值);
void 读入(每日任务数据& 到, const Value& 值);
void 读入(std::vector<std::string>& 到, const Value& 值);
void 读入(std::map<Id, std::int64_t>& 到, const Value& 值);

template <class 类型> Value 写出(const 类型& 从) { return 从; }
Value 写出(const 每日任务数据& 从);
Value 写出(const std::vector<std::string>& 从);
Value 写出(const std::map<Id, std::int64_t>& 从);
