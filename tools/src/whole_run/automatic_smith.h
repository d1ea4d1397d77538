#pragma once
#include "engine/tree/node.h"
#include "objects/组件/背包/投放目标.h"

class MagicForgeController;
class 治炼页;
class 魔法治炼界面;

// Uses magic forges by pressing the buttons of their screen. A player who plans ahead first melts what nobody
// wears into sand. Then the pieces that the heroes wear are improved until the sand runs out. AutomaticPlayer chooses
// among the results that the forge offers.
class AutomaticSmith : public Node {
public:
	AutomaticSmith() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticSmith, Node)

private:
	int next_to_melt() const; // a place in the backpack; −1: there is nothing to melt
	void melt();
	治炼页& furnace() const;
	// The worn piece to improve next; without content if none can be improved.
	投放物 most_wanted(const MagicForgeController& forge) const;

	Ref<魔法治炼界面> _screen;
};
