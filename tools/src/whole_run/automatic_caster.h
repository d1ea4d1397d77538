#pragma once
#include "engine/tree/node.h"

class Button;
class SkillCaster;
class SkillInstance;
class 技能板;

// Taps the boards of the heroes' skills as a player who knows them would. A skill is cast when it is ready, the hero
// can pay for it, and there are enemies. Healing is cast when somebody needs it. A skill that costs health while it
// runs is switched off below half of the hero's health; a hero with the ring that takes health for every cast casts
// nothing below half of his health. A player who has the saint's blessing taps it when energy is missing. The class
// also counts all casts, and those that had no effect. A cast whose cost was given back doesn't count.
class AutomaticCaster : public Node {
public:
	void fixed(double delta) override;
	// By the skills' names: how many casts ("all"), and how many without any effect ("vain").
	Value::Dict casts() const;
	FIELDS(AutomaticCaster, Node)

private:
	using Cast = std::pair<ObjectId, int>; // the ids of the caster and of the cast

	void find_boards();
	void listen(SkillCaster& caster);
	void look_at(const 技能板& board);
	void tap(const 技能板& board);
	bool can_pay(const SkillCaster& caster, const SkillInstance& skill) const;
	int fight() const; // the number of the present fight

	Ref<Node> _battle;
	std::vector<Ref<技能板>> _boards; // all skill boards of this battle
	Ref<Button> _blessing;            // the saint's blessing, which gives energy when it is tapped
	std::set<ObjectId> _known;        // casters whose signals are connected
	std::map<Cast, Id> _casts;        // the skill of each cast
	std::set<Cast> _with_effect;
	// For each caster: the last fight in which a tap on a skill board led to no cast.
	std::map<ObjectId, int> _refused;
};
