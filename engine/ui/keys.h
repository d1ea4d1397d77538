#pragma once
#include "engine/core/resource.h"
#include "engine/ui/input_event.h"

class Tree;

// The keys for each named action, from the entry 按键 of the data.
class KeyMap : public Resource {
public:
	std::map<Id, std::vector<Id>> actions;
	FIELDS(KeyMap, Resource, actions)
};

// Keeps track of the keys that are held down, and tells whether one of them belongs to a named action.
class Keys {
public:
	explicit Keys(Tree& tree) : _tree(tree) {}
	bool held(Id action);
	// −1 if a key for `less` is held down, 1 for `more`, 0 for both or neither.
	double axis(Id less, Id more) { return double(held(more)) - double(held(less)); }

	void note(const InputEvent& event);
	// Call this when the window loses the keyboard, since no releases are reported then.
	void let_go() { _held.clear(); }

private:
	std::span<const Id> keys_of(Id action);
	Tree& _tree;
	Res<KeyMap> _map;
	std::vector<Id> _held;
};
