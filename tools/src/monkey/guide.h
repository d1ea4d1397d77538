#pragma once
#include "engine/core/object.h"

class AutomaticCamper;
class Node;
class Tree;

// Somebody who knows the game plays for a while, so that a monkey gets it where no monkey would come to.
class Guide {
public:
	explicit Guide(Tree& tree);
	void play(bool on);
	void frame(double delta);

private:
	Ref<Node> _player;
	Ref<AutomaticCamper> _camper;
	double _rest = 0;
	bool _plays = true;
};
