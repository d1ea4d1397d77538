#pragma once
#include "engine/std.h"

class Tree;

// What the player could lose by a careless tap, in numbers. Numbers that don't exist at the moment are left out.
struct Purse {
	std::map<std::string, std::int64_t> numbers;

	static Purse of(Tree& tree);
	// Returns the names of the numbers that are lower than in `before`; empty if nothing was lost.
	std::string lost_since(const Purse& before) const;
};
