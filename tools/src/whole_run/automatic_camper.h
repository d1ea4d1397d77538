#pragma once
#include "engine/core/value.h"
#include "engine/tree/node.h"

class 商店单格子;
class 难度牌;

// Lives between two runs as a player does: leads back from the ending, takes every gift that costs nothing, buys the
// cheapest goods as long as he can pay for some, and sets out again. Who saves buys nothing while he needs a second
// hero to go on, but her. It stands below the tree's root.
class AutomaticCamper : public Node {
public:
	AutomaticCamper() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;

	bool at_home() const; // in the camp, with no chest left to empty
	// Into the first open difficulty that is still to be won, or else the last, with the party that it asks for.
	void set_out();
	void take_gifts();
	void buy();
	bool has_everything() const; // bought and won

	const Value::List& bought() const { return _bought; }
	FIELDS(AutomaticCamper, Node)

private:
	难度牌* next_difficulty(bool alone) const; // alone: of those that he can go to without another hero
	商店单格子* cheapest() const;              // that he can pay for

	Value::List _bought;
};
