#pragma once
#include "engine/core/value.h"
#include "engine/tree/node.h"

class 商店单格子;
class 难度牌;

// Does what a player does between two runs: leaves the ending, takes every free gift in the camp, buys the cheapest
// goods as long as he can pay for some, and starts the next run. If the next difficulty needs the second hero and the
// player doesn't have her yet, a player who plans ahead (see Taste) buys nothing else before her. Add it below the
// tree's root.
class AutomaticCamper : public Node {
public:
	AutomaticCamper() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;

	bool at_home() const; // in the camp, with no chest left to empty
	// Starts a run in the first open difficulty that the player has not won yet, or in the last one if he has won them
	// all. Takes as many heroes as the difficulty needs.
	void set_out();
	void take_gifts();
	void buy();
	bool has_everything() const; // whether everything is bought and won

	const Value::List& bought() const { return _bought; }
	FIELDS(AutomaticCamper, Node)

private:
	难度牌* next_difficulty(bool alone) const; // alone: only difficulties for one hero
	商店单格子* cheapest() const;              // the cheapest goods that the player can pay for

	Value::List _bought;
};
