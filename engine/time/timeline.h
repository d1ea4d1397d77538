#pragma once
#include "engine/std.h"

class Tree;

// What moves with time in a tree: timers, tweens and animation players.
class Timeline {
public:
	explicit Timeline(Tree& tree);
	~Timeline();
	// Animation players that are set to fixed time.
	void fixed_step(double delta);
	// Timers, tweens, then the other animation players.
	void frame(double real_delta, double game_delta);
};
