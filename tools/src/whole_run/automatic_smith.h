#pragma once
#include "engine/tree/node.h"
#include "objects/组件/背包/投放目标.h"

class MagicForgeController;
class 治炼页;
class 魔法治炼界面;

// Uses magic forges by pressing the buttons of their screen. A player who plans ahead melts what nobody wears, and as
// long as there is sand for it, the pieces that the heroes wear become better ones. AutomaticPlayer chooses among the
// results that the forge offers.
class AutomaticSmith : public Node {
public:
	AutomaticSmith() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticSmith, Node)

private:
	int next_to_melt() const; // its place in the backpack; −1: there is nothing
	void melt();
	治炼页& furnace() const;
	// Without content if no piece can be improved.
	投放物 most_wanted(const MagicForgeController& forge) const;

	Ref<魔法治炼界面> _screen;
};
