#pragma once
#include "engine/tree/node.h"

class EquipNode;
class 主视口窗;
class 复活面板;
class 整顿面板;
class 背包;

// Plays in the place of a person, by the buttons of the panels: takes what is offered, leaves every station, and is
// revived as long as that costs nothing. Of each kind of equipment the heroes wear the rarest piece; potions are left
// alone. New levels and skills are the work of AutomaticDraft and AutomaticCaster. It stands below the tree's root.
class AutomaticPlayer : public Node {
public:
	AutomaticPlayer() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticPlayer, Node)

private:
	void dress();
	void put_on(EquipNode& equipment, int place);

	Ref<主视口窗> _hud;
	Ref<复活面板> _revive;
	Ref<整顿面板> _camp;
	Ref<背包> _backpack;
	bool _backpack_changed = false;
};
