#pragma once
#include "engine/core/value.h"

class Tree;

// An additional thing with which a run begins. Many such runs show how much the thing is worth.
struct Beginning {
	Id kind;
	std::string name; // as the player reads it; empty: the seed draws one
};

// Reads "skill", "relic=回锋符文" and so on; empty if there is no such kind.
std::optional<Beginning> read_beginning(std::string_view text);
// Each hero gets one thing of each kind, and the party one miracle item. Only things that can be found in this run are
// drawn. If a kind has N things, N seeds in a row draw each of them once. Returns the names by kind.
Value::Dict begin_with(Tree& tree, std::span<const Beginning> beginnings, std::int64_t seed);
