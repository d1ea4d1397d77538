#pragma once
#include "engine/tree/node.h"

// Nodes in the tree's present order: the members of a group, or those that want one of the repeated callbacks. New
// nodes are added at the end, and only in_order() sorts them in and drops those that have left. A node that moves gets
// a new stamp and a new entry, which makes the old entry invalid. Lists answered earlier stay as they were.
class OrderedNodes {
public:
	struct Entry {
		Ref<Node> node;
		std::uint32_t stamp;
	};
	using List = std::vector<Entry>;

	// `callback` is a bit of Node::Callback, or 0 for a group. Lists of a callback are sorted by priority first, and
	// drop nodes that no longer want the callback.
	explicit OrderedNodes(std::uint8_t callback = 0) : _callback(callback) {}
	void add(Node& node);
	void remove(Node& node);
	// Tells that some nodes in the list have left the tree, moved, or no longer want the callback.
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
