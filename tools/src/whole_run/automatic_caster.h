#pragma once
#include "engine/tree/node.h"

class Button;
class SkillCaster;
class SkillInstance;
class 技能板;

// Taps the boards of the heroes' skills as a player who knows them would: what is ready and paid for when there is
// somebody to use it on, and healing when it is needed. A skill that costs health while it runs is switched off below
// half of it, and where the ring takes health for every cast, nothing is cast then. Who has the saint's blessing taps
// for missing energy. It counts the casts, and those of which nothing came. One that was given back is none.
class AutomaticCaster : public Node {
public:
	void fixed(double delta) override;
	// By the skills' names: how many casts ("all"), and how many without any effect ("vain").
	Value::Dict casts() const;
	FIELDS(AutomaticCaster, Node)

private:
	using Cast = std::pair<ObjectId, int>; // by whom, and its number

	void find_boards();
	void listen(SkillCaster& caster);
	void look_at(const 技能板& board);
	void tap(const 技能板& board);
	bool can_pay(const SkillCaster& caster, const SkillInstance& skill) const;
	int fight() const; // the number of the present one

	Ref<Node> _battle;
	std::vector<Ref<技能板>> _boards; // of this battle
	Ref<Button> _blessing;            // is tapped for energy
	std::set<ObjectId> _known;        // whom it listens to
	std::map<Cast, Id> _casts;        // and of which skill
	std::set<Cast> _with_effect;
	std::map<ObjectId, int> _refused; // in which fight nothing came of a caster's last vain tap
};
