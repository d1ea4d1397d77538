#pragma once
#include "engine/core/value.h"

class Tree;

// What a run may begin with beside what every run has, so that many runs tell what it is worth.
struct Beginning {
	Id kind;
	std::string name; // as the player reads it; empty: the seed draws one
};

// Reads "skill", "relic=回锋符文" and so on; nothing where there is no such kind.
std::optional<Beginning> read_beginning(std::string_view text);
// Each hero gets one thing of each kind, and the party one miracle item. Only what can be found in this run is drawn,
// and among as many seeds as a kind has things, each comes once. Answers the names by kind.
Value::Dict begin_with(Tree& tree, std::span<const Beginning> beginnings, std::int64_t seed);
