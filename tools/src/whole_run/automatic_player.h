#pragma once
#include "engine/tree/node.h"

class Control;
class EquipNode;
class Taste;
class 复活面板;
class 宝箱开启界面;
class 整顿面板;
class 核心选择界面;
class 背包;
class 获取技能界面;
class 通用事件界面;

// Presses the buttons of the panels like a person: takes what is offered, leaves every station, and is revived as long
// as that costs nothing. Where there is something to choose, Taste says what the player wants. Its children do the
// rest: AutomaticCaster casts skills, AutomaticDrinker drinks potions, AutomaticTrader deals with merchants,
// AutomaticSmith with forges. Add it below the tree's root.
class AutomaticPlayer : public Node {
public:
	AutomaticPlayer() { set_pause_mode(PauseMode::AlwaysRuns); }
	void enter() override;
	void frame(double delta) override;
	static void tap(const Control& control);
	FIELDS(AutomaticPlayer, Node)

private:
	const Taste& taste() const;
	void learn();
	void take_core();
	void choose();
	void loot();
	void make_room();
	void dress();
	void put_on(EquipNode& equipment, int place);
	void put_into_bar(int place);

	Ref<获取技能界面> _draft;
	Ref<复活面板> _revive;
	Ref<整顿面板> _camp;
	Ref<核心选择界面> _altar;
	Ref<通用事件界面> _choice;
	Ref<宝箱开启界面> _chest;
	Ref<背包> _backpack;
	bool _backpack_changed = false;
};
