#include "code/save_system/云存档记录.h"
#include "code/save_system/玩家数据项.h"

namespace {
constexpr Id 云存档结构标识 = "tolvane_player_data";
constexpr std::int64_t 云存档数据版本 = 6;
constexpr std::string_view 祈福冷却键 = "saint_blessing_remaining_seconds", 祈福就绪键 = "saint_blessing_ready_unix",
                           每日任务键 = "daily_tasks";

// The key of the first entry that should be a number and isn't; empty if there is none.
Id 非数字项(const Value::Dict& 玩家数据) {
	Id 首个;
	auto 检查 = [&](std::string_view 键) {
		auto 值 = 玩家数据.find(键);
		if (首个.empty() && 值 && !整数形式(*值)) 首个 = Id(键);
	};
	auto 检查数字 = [&](std::string_view 键, auto 成员) {
		if constexpr (std::same_as<decltype(成员(std::declval<长期玩家数据&>())), std::int64_t&>) 检查(键);
	};
	每种货币(检查数字);
	每项随身数据(检查数字);
	if (!玩家数据.has(祈福冷却键)) 检查(祈福就绪键);
	return 首个;
}

// True if an entry isn't the list or dictionary that it should be. Wrong elements in a list are ignored here, since
// they are removed later.
bool 集合有误(const Value::Dict& 玩家数据) {
	for (auto 键 : std::initializer_list<std::string_view>{已解锁商品键, "settled_run_reward_ids", "play_day_dates",
	                                                       "cleared_difficulty_ids", "used_redeem_codes"})
		if (auto 值 = 玩家数据.find(键); 值 && !值->as_list()) return true;
	auto 等级 = 玩家数据.find("shop_item_levels");
	return 等级 && !等级->as_dict();
}

长期玩家数据改动 读取改动(const Value::Dict& 玩家数据, std::int64_t 当前时间戳) {
	长期玩家数据改动 改动;
	auto 取 = [&](std::string_view 键, auto 成员) {
		auto& 新值 = 成员(改动).emplace();
		if (auto 值 = 玩家数据.find(键)) 读入(新值, *值);
	};
	每种货币(取);
	每项随身数据(取);
	if (auto 标识列表 = 玩家数据.find(已解锁商品键)) 补上已解锁商品(*改动.商品等级, *标识列表);
	if (!玩家数据.has(每日任务键)) 改动.每日任务.reset();
	// Older records have the time at which the blessing is ready again, not the rest of its cool-down.
	auto 就绪 = 玩家数据.find(祈福就绪键);
	if (就绪 && !玩家数据.has(祈福冷却键))
		改动.圣女祈福冷却剩余秒数 = std::max<std::int64_t>(std::max<std::int64_t>(*整数形式(*就绪), 0) - 当前时间戳, 0);
	return 改动;
}
}

云存档记录 云存档记录::读取(const Value& 数据, std::int64_t 当前时间戳) {
	if (数据.get("schema_id", "") != 云存档结构标识.text()) return 失败<云存档记录>("wrong_schema");
	auto 版本 = 整数形式(数据["schema_version"]).value_or(0);
	if (版本 <= 0 || 版本 > 云存档数据版本) return 失败<云存档记录>("unsupported_schema_version");
	auto 玩家数据 = 数据["player_data"].as_dict();
	if (!玩家数据) return 失败<云存档记录>("invalid_player_data");
	auto 每日任务 = 玩家数据->find(每日任务键);
	if (!每日任务 && 版本 == 云存档数据版本) return 失败<云存档记录>("missing_daily_tasks");
	if (每日任务 && !每日任务数据::验证(*每日任务)) return 失败<云存档记录>("invalid_daily_tasks");
	if (Id 项 = 非数字项(*玩家数据); !项.empty()) {
		auto 结果 = 失败<云存档记录>("invalid_numeric_value");
		结果.field = 项;
		return 结果;
	}
	云存档记录 记录;
	记录.改动 = 读取改动(*玩家数据, 当前时间戳);
	if (Id 原因 = 不合规则(记录.改动); !原因.empty()) return 失败<云存档记录>(原因);
	if (集合有误(*玩家数据)) return 失败<云存档记录>("invalid_collection_value");
	return 记录;
}

Value 云存档记录::导出(const 长期玩家数据& 数据, std::int64_t 当前时间戳) {
	Value::Dict 玩家数据;
	auto 写 = [&](std::string_view 键, auto 成员) { 玩家数据.set(键, 写出(成员(数据))); };
	每种货币(写);
	玩家数据.set(已解锁商品键, 写出已解锁商品(数据.商品等级));
	每项随身数据(写);
	return Value::Dict{{"schema_id", 云存档结构标识},
	                   {"schema_version", 云存档数据版本},
	                   {"saved_unix_time", 当前时间戳},
	                   {"player_data", std::move(玩家数据)}};
}
