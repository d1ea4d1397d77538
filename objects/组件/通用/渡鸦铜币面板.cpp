/*
 * Feeds a label with the amount of one of two currencies, from the player's stock or from the
 * current run. ready connects to the source and then reads the amount once, so that the label is
 * filled before the first change is signalled; later amounts arrive through 数量变化.
 */
#include "objects/组件/通用/渡鸦铜币面板.h"
#include "code/核心/global_stats.h"
#include "code/玩家数据/玩家数据状态.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(渡鸦铜币面板)

void 渡鸦铜币面板::ready() {
	绑定数据来源();
	同步当前数量();
}

void 渡鸦铜币面板::绑定数据来源() {
	if (面板数据来源 == 永久货币来源::本局收集量) {
		if (auto 统计 = singleton<Global_stats>(*this)) {
			统计->本局永久货币变化.connect(*this, &渡鸦铜币面板::本局数量变化);
			统计->本局开始.connect(*this, &渡鸦铜币面板::本局开始);
		}
	} else if (auto 玩家 = singleton<玩家数据状态>(*this)) {
		auto& 变化 = 显示货币 == 永久货币类型::奇迹晶石 ? 玩家->奇迹晶石变化 : 玩家->渡鸦铜币变化;
		变化.connect(*this, [this](std::int64_t 数量, std::int64_t) { 数量变化(数量); });
	}
}

// Returns 0 if the source doesn't exist. A negative amount collected in the run also counts as 0.
std::int64_t 渡鸦铜币面板::当前数量() const {
	bool 晶石 = 显示货币 == 永久货币类型::奇迹晶石;
	if (面板数据来源 == 永久货币来源::本局收集量) {
		auto 统计 = singleton<Global_stats>(*this);
		if (!统计) return 0;
		auto 快照 = 统计->获取本局永久货币快照();
		return std::max<std::int64_t>(晶石 ? 快照.run_miracle_crystal : 快照.run_raven_copper, 0);
	}
	auto 玩家 = singleton<玩家数据状态>(*this);
	if (!玩家) return 0;
	return 晶石 ? 玩家->获取奇迹晶石数量() : 玩家->获取渡鸦铜币数量();
}

void 渡鸦铜币面板::同步当前数量(bool 使用动画) {
	if (数量标签)
		显示(*数量标签, 当前数量(), 使用动画);
	else
		log_warning("[货币面板] 未绑定数量标签。");
}

void 渡鸦铜币面板::数量变化(std::int64_t 数量) {
	if (数量标签) 更新(*数量标签, 数量);
}

void 渡鸦铜币面板::本局数量变化(std::int64_t 渡鸦铜币, std::int64_t 奇迹晶石) {
	// The signal carries both amounts, and 显示货币 picks one at each change.
	数量变化(显示货币 == 永久货币类型::奇迹晶石 ? 奇迹晶石 : 渡鸦铜币);
}

void 渡鸦铜币面板::本局开始() {
	清空统计窗口();
	同步当前数量();
}
