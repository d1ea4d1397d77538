#pragma once
#include "engine/time/links.h"

// Something that ends with its node: a routine, a tween, a delayed call. owner_left() is called when the node leaves
// the tree, but not when the node is only moved to a new parent.
class Belonging : public Linked<Belonging> {
public:
	virtual ~Belonging() = default;
	virtual void owner_left() = 0;
};
