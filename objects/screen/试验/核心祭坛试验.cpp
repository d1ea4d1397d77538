#include "objects/screen/试验/核心祭坛试验.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/角色显示名.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/time/routines.h"
#include "objects/组件/战斗/主视口窗.h"

DEFINE_FIELDS(核心祭坛试验, field_range("间隔", 0.1, 60))

namespace {
constexpr double 离祭坛距离 = 110;
constexpr int 候选数量 = 2;
constexpr int 充能次数 = 4; // until a core is full
constexpr double 重显时间 = 3;

CoreController& 他的核心(const 主角色& 英雄) { return *英雄.first<CoreController>(); }
}

void 核心祭坛试验::ready() { start(反复到来()); }

// It stands still while they choose, since the game does.
Task<> 核心祭坛试验::反复到来() {
	while (co_await wait_seconds(间隔)) {
		到来();
		_第几次++;
		if (!co_await 充能()) co_return;
	}
}

// One hero is a step ahead of the other.
Task<bool> 核心祭坛试验::充能() {
	for (int 次数 = 1; 次数 <= 充能次数 + 3; 次数++) {
		if (!co_await wait_seconds(间隔)) co_return false;
		double 领先 = 0;
		for (主角色& 英雄 : 全队(*tree())) {
			auto& 核心 = 他的核心(英雄);
			核心.设置调试能量(核心.获取能量上限() * (次数 + 领先++) / 充能次数);
			核心.尝试触发核心();
		}
	}
	for (主角色& 英雄 : 全队(*tree())) {
		他的核心(英雄).设置调试能量(0);
		他的核心(英雄).调试验证重显周期();
	}
	co_return co_await wait_seconds(重显时间);
}

void 核心祭坛试验::到来() {
	auto 英雄们 = 全队(*tree());
	for (主角色& 英雄 : 英雄们) {
		他的核心(英雄).重置核心();
		英雄.开始事件停留状态(0, true);
	}
	主角色& 先到 = *英雄们.第一个();
	祭坛->set_position({先到.position().x + 离祭坛距离, 祭坛->position().y});
	first<主视口窗>()->播放核心选择界面(先到, *this);
	核心选择状态变化(获取界面状态());
}

void 核心祭坛试验::结束站点() {
	for (主角色& 英雄 : 全队(*tree())) 英雄.结束事件停留状态();
	站点完成();
}

主角色* 核心祭坛试验::轮到谁() const {
	for (主角色& 英雄 : 全队(*tree()))
		if (!他的核心(英雄).当前核心) return &英雄;
	return nullptr;
}

核心祭坛状态 核心祭坛试验::获取界面状态() const {
	核心祭坛状态 状态;
	auto 英雄 = 轮到谁();
	状态.waiting_close = !英雄;
	if (!英雄) return 状态;
	状态.role = 英雄;
	状态.role_name = 角色显示名(英雄->name());
	auto& 全部 = 他的核心(*英雄).角色允许核心列表;
	for (int i = 0; i < 候选数量; i++)
		状态.candidates.push_back(全部[std::size_t(_第几次 * 候选数量 + i) % 全部.size()]);
	return 状态;
}

核心确认结果 核心祭坛试验::尝试确认核心(const Res<CoreData>& 核心) {
	auto 英雄 = 轮到谁();
	if (!英雄 || !他的核心(*英雄).选择核心(核心)) return 失败<核心确认结果>("apply_failed");
	核心确认结果 结果;
	结果.finished = !轮到谁();
	核心选择状态变化(获取界面状态());
	return 结果;
}
