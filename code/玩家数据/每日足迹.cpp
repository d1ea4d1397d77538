#include "code/玩家数据/每日足迹.h"

std::int64_t 每日足迹::获取累计游玩天数() const {
	auto& 日期列表 = 数据().已游玩日期列表;
	return std::ranges::upper_bound(日期列表, 今日()) - 日期列表.begin();
}

bool 每日足迹::是否今日已游玩() const { return std::ranges::binary_search(数据().已游玩日期列表, 今日()); }

bool 每日足迹::记录今日游玩日期() {
	if (是否今日已游玩()) return false;
	长期玩家数据改动 改动;
	改动.已游玩日期列表 = 数据().已游玩日期列表;
	改动.已游玩日期列表->push_back(今日());
	// The profile removes dates before the first day that counts. If the clock is wrong, today can be such a date. So
	// check that today was stored.
	if (!保存({}, std::move(改动)) || !是否今日已游玩()) return false;
	累计游玩天数变化(获取累计游玩天数());
	return true;
}

每日红点结果 每日足迹::标记今日已点击商店菜单() {
	return 标记今日红点点击("shop_menu", 是否今日未点击商店菜单(), {.每日商店菜单点击日期 = 今日()});
}

每日红点结果 每日足迹::标记今日已点击补给入口() {
	return 标记今日红点点击("supply_entry", 是否今日未点击补给入口(), {.每日补给入口点击日期 = 今日()});
}

每日红点结果 每日足迹::标记今日红点点击(Id 入口, bool 是否未点击, 长期玩家数据改动 改动) {
	if (!是否未点击) return {答复(true, "already_pressed_today"), 入口, 今日()};
	return {保存("daily_pressed_recorded", std::move(改动)), 入口, 今日()};
}
