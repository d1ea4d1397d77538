#pragma once
#include "engine/core/resource.h"
#include "engine/ui/input_event.h"

class Tree;

// Which keys do what, by the names of actions; the data's entry 按键.
class KeyMap : public Resource {
public:
	std::map<Id, std::vector<Id>> actions;
	FIELDS(KeyMap, Resource, actions)
};

// The keys that are held down, and the named actions that they stand for.
class Keys {
public:
	explicit Keys(Tree& tree) : _tree(tree) {}
	bool held(Id action);
	// −1, 0 or 1, as the one, none or both, or the other is held.
	double axis(Id less, Id more) { return double(held(more)) - double(held(less)); }

	void note(const InputEvent& event);
	// The window has lost the keyboard: nobody will tell of releases.
	void let_go() { _held.clear(); }

private:
	std::span<const Id> keys_of(Id action);
	Tree& _tree;
	Res<KeyMap> _map;
	std::vector<Id> _held;
};
