#pragma once
#include "engine/tree/node.h"

struct 奇迹触发上下文;

// Puts miracle items into the bar when a run begins, and counts what they do. Add it below the tree's root.
class MiracleKeeper : public Node {
public:
	void enter() override;
	// Puts this many items into the bar, chosen by this seed from all that the difficulty has.
	void equip(int count, std::int64_t seed);
	// How often each item was shown to act for the party ("for"), against it ("against"), and to help a neighbour
	// ("helps"), by name. Items that never acted have zeros.
	Value::Dict miracles() const;
	static bool in_bar(const Node& node, std::string_view item); // whether the bar has the item with this name
	FIELDS(MiracleKeeper, Node)

private:
	struct Count {
		int acts = 0, harms = 0, helps = 0;
	};
	void count(const 奇迹触发上下文& report, int Count::*how);

	std::map<std::string, Count> _counts;
};
