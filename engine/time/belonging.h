#pragma once
#include "engine/time/links.h"

// Something that belongs to a node: a routine, a tween, a call after a time. owner_left() is called when the node
// leaves the tree, except for a move to a new parent.
class Belonging : public Linked<Belonging> {
public:
	virtual ~Belonging() = default;
	virtual void owner_left() = 0;
};
