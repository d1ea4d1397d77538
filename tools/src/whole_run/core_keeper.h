#pragma once
#include "engine/tree/node.h"

class CoreController;
class 主角色;

// Counts how often the heroes' cores act, and whether that has an effect. Add it below the tree's root.
class CoreKeeper : public Node {
public:
	void enter() override;
	void frame(double delta) override;
	// By the cores' names: in how many fights a hero had the core ("fights"), how often it has acted ("acts"), and how
	// often that had no effect ("vain").
	Value::Dict cores() const;
	FIELDS(CoreKeeper, Node)

private:
	struct Count {
		int fights = 0, acts = 0, vain = 0;
	};

	void listen(主角色& hero);
	void has_effect(const CoreController& core); // notes that the core's last act had an effect

	// Controllers of heroes' cores. Those in `_in_vain` have acted, so far without any effect.
	std::set<ObjectId> _known, _in_vain;
	std::map<std::string, Count> _counts;
};
