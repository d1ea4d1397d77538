#pragma once
#include "engine/tree/node.h"

class CoreController;
class 主角色;

// Counts what comes of the heroes' cores. It stands below the tree's root.
class CoreKeeper : public Node {
public:
	void enter() override;
	void frame(double delta) override;
	// By the cores' names: the fights of their heroes ("fights"), how often they have acted ("acts"), and how often
	// nothing has come of it ("vain").
	Value::Dict cores() const;
	FIELDS(CoreKeeper, Node)

private:
	struct Count {
		int fights = 0, acts = 0, vain = 0;
	};

	void listen(主角色& hero);
	void has_effect(const CoreController& core); // what it has last done

	std::set<ObjectId> _known, _in_vain; // heroes' controllers; of the latter the last act has come to nothing so far
	std::map<std::string, Count> _counts;
};
