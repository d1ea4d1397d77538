#pragma once
#include "engine/tree/node.h"

class EquipNode;

// Dresses the heroes when a run begins, and counts what their relics do. Add it below the tree's root.
class Armoury : public Node {
public:
	void frame(double delta) override;
	// Fills every slot of each hero with a piece that acts in fights, chosen by this seed. Relics are reforged.
	void equip(std::int64_t seed);
	// How often each relic was shown to act, by name. Worn relics that never acted have a 0.
	Value::Dict relics() const;
	FIELDS(Armoury, Node)

private:
	void listen(EquipNode& equipment);

	std::set<ObjectId> _known;
	std::map<std::string, int> _acts;
};
