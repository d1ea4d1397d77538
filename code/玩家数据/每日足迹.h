#pragma once
#include "code/玩家数据/玩家数据状态.h"

struct 每日红点结果 : 玩家数据结果 {
	Id entry; // an entry of the main menu
	std::string date;
};

// Remembers on which days the game was played, and whether the player has looked into the shop today. If he has, the
// shop's red dots are gone until tomorrow.
class 每日足迹 : public virtual 玩家数据状态 {
public:
	Signal<std::int64_t> 累计游玩天数变化; // 当前天数

	std::int64_t 获取累计游玩天数() const; // how many days the game was played; dates after today don't count
	// True if this call has added today to the list; false if today was already in it or can't be saved.
	bool 记录今日游玩日期();

	bool 是否今日未点击商店菜单() const { return 数据().每日商店菜单点击日期 != 今日(); }
	bool 是否今日未点击补给入口() const { return 数据().每日补给入口点击日期 != 今日(); }
	每日红点结果 标记今日已点击商店菜单();
	每日红点结果 标记今日已点击补给入口();

private:
	bool 是否今日已游玩() const;
	每日红点结果 标记今日红点点击(Id 入口, bool 是否未点击, 长期玩家数据改动 改动);
};
