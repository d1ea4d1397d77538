#pragma once
#include "engine/time/links.h"

// Something that runs for a node and ends when that leaves the tree, other than by a move to a new parent: a routine, a
// tween, a call after a time.
class Belonging : public Linked<Belonging> {
public:
	virtual ~Belonging() = default;
	virtual void owner_left() = 0;
};
