#pragma once
#include "engine/tree/node.h"

// Counts the fights in which the player had skills to cast, and those of them in which no hero ever had the energy for
// one. It stands below the tree's root.
class EnergyKeeper : public Node {
public:
	void enter() override;
	void fixed(double delta) override;
	Value::Dict fights() const; // "all" and "without"
	FIELDS(EnergyKeeper, Node)

private:
	bool _fighting = false, _has_skill = false, _could_cast = false; // the latter two in this fight
	int _all = 0, _without = 0;
};
