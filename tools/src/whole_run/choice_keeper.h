#pragma once
#include "engine/tree/node.h"

class CanvasNode;

// The automatic player makes every choice at once. This node estimates how long a person would have thought about
// these choices. Add it below the tree's root.
class ChoiceKeeper : public Node {
public:
	ChoiceKeeper() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	double seconds() const { return _seconds; }
	FIELDS(ChoiceKeeper, Node)

private:
	struct Panel {
		Ref<CanvasNode> node;
		double seconds; // how long a person thinks when this panel opens
		bool open = false;
	};
	void find_panels();

	Ref<Node> _battle;
	std::vector<Panel> _panels;
	double _seconds = 0;
};
