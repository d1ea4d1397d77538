/*
 * Adds up thinking time whenever a panel opens. find_panels() collects the panels of the battle
 * scene together with an estimate in seconds for each, and frame() compares whether a panel is
 * visible now with what it saw in the frame before.
 */
#include "tools/src/whole_run/choice_keeper.h"
#include "engine/tree/tree.h"
#include "objects/组件/战斗/商店购买界面.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/战斗/整顿面板.h"
#include "objects/组件/战斗/核心选择界面.h"
#include "objects/组件/战斗/获取技能界面.h"
#include "objects/组件/战斗/通用事件界面.h"
#include "objects/组件/战斗/魔法治炼界面.h"

DEFINE_FIELDS(ChoiceKeeper)

static constexpr double for_a_skill = 8;

void ChoiceKeeper::find_panels() {
	_battle = tree()->current_scene();
	_panels.clear();
	if (!_battle) return;
	auto add = [this](CanvasNode* panel, double seconds) {
		if (panel) _panels.push_back({panel, seconds});
	};
	add(_battle->first<核心选择界面>(), 10);
	add(_battle->first<宝箱开启界面>(), 6);
	add(_battle->first<商店购买界面>(), 20);
	add(_battle->first<魔法治炼界面>(), 16);
	add(_battle->first<通用事件界面>(), 8);
	add(_battle->first<复活面板>(), 4);
	if (auto camp = _battle->first<整顿面板>()) add(camp->整顿状态界面.get(), 3);
	if (auto draft = _battle->first<获取技能界面>())
		// Add the time for each chosen skill, not for each opening: the panel may stay open for another choice.
		draft->选择确认.connect(*this, [this](auto&) { _seconds += for_a_skill; });
}

void ChoiceKeeper::frame(double) {
	if (!_battle) find_panels();
	for (auto& panel : _panels) {
		const bool open = panel.node && panel.node->visible_in_tree();
		// Only the change from closed to open counts. A panel with 6 seconds that stays open for
		// 100 frames adds 6 seconds, not 600.
		if (open && !panel.open) _seconds += panel.seconds;
		panel.open = open;
	}
}
