#pragma once
#include "engine/system/random.h"
#include "tools/src/monkey/hands.h"

// Wants the battle to go on, wherever the program stands, and knows nothing of it: it presses the control that it
// has pressed least, now and then the back key, and now and then any place. It never gives a run up.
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
