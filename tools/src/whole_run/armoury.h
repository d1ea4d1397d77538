#pragma once
#include "engine/tree/node.h"

class EquipNode;

// Dresses the heroes when a run begins, and counts what their relics do. It stands below the tree's root.
class Armoury : public Node {
public:
	void frame(double delta) override;
	// Each hero gets a piece that acts in fights for every slot, drawn by this seed. Relics are reforged.
	void equip(std::int64_t seed);
	// By the relics' names: how often each was shown to act. Every relic that was worn has an entry, also with 0.
	Value::Dict relics() const;
	FIELDS(Armoury, Node)

private:
	void listen(EquipNode& equipment);

	std::set<ObjectId> _known;
	std::map<std::string, int> _acts;
};
