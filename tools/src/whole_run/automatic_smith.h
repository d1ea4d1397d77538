#pragma once
#include "engine/tree/node.h"
#include "objects/组件/背包/投放目标.h"

class MagicForgeController;
class 治炼页;
class 魔法治炼界面;

// Works at magic forges by the buttons of their screen: who plans ahead melts what nobody wears, and as long as there
// is sand for it, what a hero wears becomes a better one. Which one is chosen is the business of AutomaticPlayer.
class AutomaticSmith : public Node {
public:
	AutomaticSmith() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticSmith, Node)

private:
	int next_to_melt() const; // its place in the backpack; −1: there is nothing
	void melt();
	治炼页& furnace() const;
	投放物 most_wanted(const MagicForgeController& forge) const; // nothing: there is none that could be worked on

	Ref<魔法治炼界面> _screen;
};
