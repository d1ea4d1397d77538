#pragma once
#include "engine/time/task.h"

class Tree;

// All waiting routines of a tree.
class Routines {
public:
	explicit Routines(Tree& tree);
	~Routines();
	void frame(double real_delta, double game_delta);
	void fixed_step(double delta);
	// Its routines are destroyed where they wait.
	void left_tree(Node& owner);
};
