#include "code/save_system/长期档案内容.h"
#include "code/save_system/玩家数据项.h"
#include "code/save_system/长期档案.h"
#include "engine/system/text.h"

namespace {
constexpr std::int64_t 当前长期档案版本 = 10;
constexpr const char* 最近通关对局键 = "last_won_run_id";

template <class 访问者> void 每项玩家数据(访问者 访问) {
	每项随身数据(访问);
	档案项("earned_refresh_count", 积累刷新次数)
	档案项("spent_refresh_count", 已用刷新次数)
}
template <class 访问者> void 每项标记(访问者 访问) {
	档案项("codex_found_ids", 图鉴发现标识)
	档案项("cleared_run_count", 通关次数)
	档案项("rating_reminder_shown", 评价提醒已展示)
	档案项("magic_forge_hint_shown", 魔法栏提醒已展示)
	档案项("prologue_played", 序章已播放)
	档案项("equipment_bar_hint_shown", 装备栏提醒已展示)
	档案项("bag_hint_shown", 背包栏提醒已展示)
}

// Moves the entries that this version knows out of the dictionary, so that only unknown ones remain in it.
auto 取出到(auto& 数据, Value::Dict& 字典) {
	return [&](std::string_view 键, auto 成员) {
		if (auto 值 = 字典.find(键)) 读入(成员(数据), *值);
		字典.erase(键);
	};
}
auto 写出到(Value::Dict& 字典, const auto& 数据) {
	return [&](std::string_view 键, auto 成员) { 字典.set(键, 写出(成员(数据))); };
}

Value::Dict 字典或空(const Value& 值) { return 值.as_dict() ? *值.as_dict() : Value::Dict(); }

void 排序去重(std::vector<std::string>& 列表) {
	列表 = 去重文本(列表);
	std::ranges::sort(列表);
}
}

std::vector<std::string> 去重文本(const std::vector<std::string>& 文本列表) {
	std::vector<std::string> 结果;
	std::unordered_set<std::string_view> 已有{""};
	for (std::string_view 文本 : 文本列表)
		if (已有.insert(trimmed(文本)).second) 结果.emplace_back(trimmed(文本));
	return 结果;
}

长期档案内容 长期档案内容::读取(const Value& 载荷, std::int64_t 当前时间戳) {
	长期档案内容 内容;
	内容._其余 = 字典或空(载荷);
	内容._其余货币 = 字典或空(载荷["meta_currencies"]);
	auto& 永久内容 = 内容._其余永久内容 = 字典或空(载荷["permanent_content"]);

	// Older profiles have the time at which the blessing is ready again, and unlocked goods without a level.
	if (auto 就绪时间 = 永久内容.find("saint_blessing_ready_unix");
	    就绪时间 && !永久内容.has("saint_blessing_remaining_seconds"))
		永久内容.set("saint_blessing_remaining_seconds",
		             std::max<std::int64_t>(就绪时间->as_int().value_or(0), 0) - 当前时间戳);
	永久内容.erase("saint_blessing_ready_unix");
	for (auto 键 : {"meta_currencies", "permanent_content"}) 内容._其余.erase(键);

	内容.首次探索已开始 = 载荷.get("first_exploration_started", false);
	if (auto 对局 = 永久内容.find(最近通关对局键); 对局 && 对局->as_text()) 内容.最近通关对局 = *对局->as_text();
	每种货币(取出到(内容.玩家, 内容._其余货币));
	每项玩家数据(取出到(内容.玩家, 永久内容));
	每项标记(取出到(内容, 永久内容));
	补上已解锁商品(内容.玩家.商品等级, 永久内容[已解锁商品键]);
	永久内容.erase(已解锁商品键);
	内容.整理();
	return 内容;
}

void 长期档案内容::应用(const 长期玩家数据改动& 改动) {
	auto 替换 = [&](std::string_view, auto 成员) {
		if (auto& 新值 = 成员(改动)) 成员(玩家) = *新值;
	};
	每种货币(替换);
	每项玩家数据(替换);
}

void 长期档案内容::整理() {
	auto 不小于零 = [&](std::string_view, auto 成员) {
		auto& 值 = 成员(玩家);
		if constexpr (std::same_as<std::remove_reference_t<decltype(值)>, std::int64_t>)
			值 = std::max<std::int64_t>(值, 0);
		if constexpr (std::same_as<std::remove_reference_t<decltype(值)>, std::string>) 值 = trimmed(std::string(值));
	};
	每种货币(不小于零);
	每项玩家数据(不小于零);
	玩家.每日宝箱已领取次数 = std::min(玩家.每日宝箱已领取次数, 长期档案::每日宝箱上限);
	玩家.每日奇迹宝石已领取次数 = std::min(玩家.每日奇迹宝石已领取次数, 长期档案::每日奇迹宝石上限);
	std::erase_if(玩家.商品等级, [](auto& 商品) { return 商品.first.empty() || 商品.second <= 0; });
	排序去重(玩家.已结算本局奖励标识);

	通关次数 = std::max<std::int64_t>(通关次数, 0);
	图鉴发现标识 = 去重文本(图鉴发现标识);
	玩家.已通关难度标识 = 去重文本(玩家.已通关难度标识);
	排序去重(玩家.已使用兑换码);
}

Value 长期档案内容::导出() const {
	Value::Dict 载荷 = _其余, 货币 = _其余货币, 永久内容 = _其余永久内容;
	每种货币(写出到(货币, 玩家));
	每项玩家数据(写出到(永久内容, 玩家));
	每项标记(写出到(永久内容, *this));
	永久内容.set(已解锁商品键, 写出已解锁商品(玩家.商品等级));

	if (最近通关对局) 永久内容.set(最近通关对局键, *最近通关对局);
	载荷.set("save_version", 当前长期档案版本);
	载荷.set("first_exploration_started", 首次探索已开始);
	载荷.set("meta_currencies", std::move(货币));
	载荷.set("permanent_content", std::move(永久内容));
	return 载荷;
}
