#pragma once
#include "engine/core/value.h"
#include "engine/tree/node.h"

class 商店单格子;
class 难度牌;

// Lives between two runs as a player does: leads back from the ending, takes every gift that costs nothing, buys the
// cheapest goods as long as he can pay for some, and sets out again. A player who plans ahead (see Taste) buys nothing
// but the second hero while he needs her to go on. It stands below the tree's root.
class AutomaticCamper : public Node {
public:
	AutomaticCamper() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;

	bool at_home() const; // in the camp, with no chest left to empty
	// Goes into the first open difficulty that is still to be won, or else into the last one, with the party that it
	// asks for.
	void set_out();
	void take_gifts();
	void buy();
	bool has_everything() const; // whether everything is bought and won

	const Value::List& bought() const { return _bought; }
	FIELDS(AutomaticCamper, Node)

private:
	难度牌* next_difficulty(bool alone) const; // alone: only difficulties for one hero
	商店单格子* cheapest() const;              // of the goods that he can pay for

	Value::List _bought;
};
