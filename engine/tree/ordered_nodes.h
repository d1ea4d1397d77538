#pragma once
#include "engine/tree/node.h"

// A list of nodes in tree order: the members of a group, or the nodes that want a certain callback. add() only appends
// a node; in_order() then sorts the list and removes nodes that have left. A node that moves gets a new stamp and a new
// entry, which makes the old entry invalid. Lists that in_order() has returned earlier do not change.
class OrderedNodes {
public:
	struct Entry {
		Ref<Node> node;
		std::uint32_t stamp;
	};
	using List = std::vector<Entry>;

	// `callback` is a bit of Node::Callback, or 0 for a group. A list for a callback is sorted by priority, then by
	// tree order, and does not keep nodes that no longer want the callback.
	explicit OrderedNodes(std::uint8_t callback = 0) : _callback(callback) {}
	void add(Node& node);
	void remove(Node& node);
	// Call this when some nodes in the list have left the tree, moved, or no longer want the callback.
	void has_stale_entries() { _some_stale = true; }
	std::shared_ptr<const List> in_order();

	// Whether node `a` comes before `b` in the same tree. Parents come before their children.
	static bool before(const Node& a, const Node& b);

private:
	List& writable();
	void drop_stale_entries();
	void sort_new_entries();
	bool comes_first(const Entry& a, const Entry& b) const;

	std::shared_ptr<List> _list = std::make_shared<List>();
	List _new; // kept between calls, so that sorting allocates nothing
	std::size_t _sorted = 0;
	std::uint8_t _callback;
	bool _some_stale = false;
};
