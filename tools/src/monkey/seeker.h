#pragma once
#include "engine/system/random.h"
#include "tools/src/monkey/hands.h"

// Looks for a way from any screen back into a running battle, without knowing the game: it presses the control that it
// has pressed least, and now and then the back key or any place. It never gives up a run.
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
