#pragma once
#include "engine/std.h"

class Tree;

// The bodies, areas and rays of a tree, and the questions that can be asked about them.
class Physics {
public:
	explicit Physics(Tree& tree);
	~Physics();
	// At the begin of a fixed step: overlap lists and rays are renewed.
	void step(double delta);
};
