#include "engine/tree/ordered_nodes.h"

OrderedNodes::List& OrderedNodes::writable() {
	if (_list.use_count() > 1) _list = std::make_shared<List>(*_list);
	return *_list;
}

void OrderedNodes::add(Node& node) {
	// Remove old entries before the list needs more memory: in_order(), which also removes them, may not be called for
	// a long time.
	if (_some_stale && _list->size() == _list->capacity()) drop_stale_entries();
	writable().push_back({node, node._stamp});
}

void OrderedNodes::remove(Node& node) {
	auto& list = writable();
	auto found =
	    std::ranges::find_if(list, [&](auto& entry) { return entry.node == &node && entry.stamp == node._stamp; });
	if (found == list.end()) return;
	if (std::size_t(found - list.begin()) < _sorted) _sorted--;
	list.erase(found);
}

std::shared_ptr<const OrderedNodes::List> OrderedNodes::in_order() {
	if (_some_stale) drop_stale_entries();
	if (_sorted < _list->size()) sort_new_entries();
	return _list;
}

void OrderedNodes::drop_stale_entries() {
	_some_stale = false;
	auto& list = writable();
	std::size_t kept = 0, kept_sorted = 0;
	for (std::size_t i = 0; i < list.size(); i++) {
		Node* node = list[i].node.get();
		if (!node || node->_stamp != list[i].stamp) continue;
		if (_callback && !((node->_calls[0] | node->_calls[1]) & _callback)) {
			node->_listed &= std::uint8_t(~_callback);
			continue;
		}
		list[kept++] = list[i];
		if (i < _sorted) kept_sorted = kept;
	}
	list.resize(kept);
	_sorted = kept_sorted;
}

void OrderedNodes::sort_new_entries() {
	auto& list = writable();
	auto first = [this](const Entry& a, const Entry& b) { return comes_first(a, b); };
	auto old_end = list.begin() + std::ptrdiff_t(_sorted);
	// Sort the new entries only if necessary: usually they are in order already, and often belong after all old ones.
	if (!std::is_sorted(old_end, list.end(), first)) std::sort(old_end, list.end(), first);
	if (_sorted > 0 && first(*old_end, old_end[-1])) {
		_new.assign(old_end, list.end());
		auto free_end = list.end();
		for (auto entry = _new.rbegin(); entry != _new.rend(); ++entry) {
			auto place = std::upper_bound(list.begin(), old_end, *entry, first);
			free_end = std::move_backward(place, old_end, free_end);
			*--free_end = *entry;
			old_end = place;
		}
	}
	_sorted = list.size();
}

bool OrderedNodes::comes_first(const Entry& a, const Entry& b) const {
	if (_callback && a.node->_priority != b.node->_priority) return a.node->_priority < b.node->_priority;
	return before(*a.node, *b.node);
}

bool OrderedNodes::before(const Node& first, const Node& second) {
	const Node *a = &first, *b = &second;
	while (a->_depth > b->_depth) a = a->_parent;
	while (b->_depth > a->_depth) b = b->_parent;
	if (a == b) return first._depth < second._depth;
	while (a->_parent != b->_parent) a = a->_parent, b = b->_parent;
	return a->index() < b->index();
}
