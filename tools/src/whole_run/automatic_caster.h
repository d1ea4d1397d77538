#pragma once
#include "engine/tree/node.h"

class SkillCaster;
class SkillData;

// Taps the heroes' skills as a player who knows them would: what is ready and paid for when there is somebody to use it
// on, and healing when it is needed. A skill that costs health while it runs is switched off below half of it.
// It counts the casts, and those of which nothing came. One that was given back is none.
class AutomaticCaster : public Node {
public:
	void fixed(double delta) override;
	// By the skills' names: how many casts ("all"), and how many without any effect ("vain").
	Value::Dict casts() const;
	FIELDS(AutomaticCaster, Node)

private:
	using Cast = std::pair<ObjectId, int>; // by whom, and its number

	void listen(SkillCaster& caster);
	void tap(SkillCaster& caster, int slot);

	std::set<ObjectId> _known; // whom it listens to
	std::map<Cast, Id> _casts; // and of which skill
	std::set<Cast> _with_effect;
};
