#pragma once
#include "engine/tree/node.h"

// Counts the fights in which the player had skills to cast, and how many of these passed without energy for any of
// them. Add it below the tree's root.
class EnergyKeeper : public Node {
public:
	void enter() override;
	void fixed(double delta) override;
	// "all": the number of fights with skills to cast; "without": in how many of them the energy was always missing.
	Value::Dict fights() const;
	FIELDS(EnergyKeeper, Node)

private:
	// `_has_skill`: a hero had a skill to cast in this fight. `_could_cast`: he also had the energy for it.
	bool _fighting = false, _has_skill = false, _could_cast = false;
	int _all = 0, _without = 0;
};
