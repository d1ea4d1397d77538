#pragma once
#include "engine/core/object.h"

class AutomaticCamper;
class Node;
class Tree;

// An automatic player who knows the game. He plays for a while, so that a monkey gets to places that it would never
// reach.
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
