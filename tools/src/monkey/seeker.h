#pragma once
#include "engine/system/random.h"
#include "tools/src/monkey/hands.h"

// Wants the battle to go on, wherever the program stands, and knows nothing of it: it presses what it has pressed
// least, and now and then the back key or beside everything. It never gives a run up.
class Seeker {
public:
	Seeker(Tree& tree, Hands& hands, Random& random) : _tree(tree), _hands(hands), _random(random) {}
	void frame(double delta);

private:
	Control* least_pressed();

	Tree& _tree;
	Hands& _hands;
	Random& _random;
	std::map<std::string, int> _pressed;
	double _rest = 0;
	int _steps = 0;
};
