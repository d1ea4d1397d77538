#pragma once
#include "engine/core/fields.h"
#include "engine/core/record.h"
#include "engine/time/task.h"

class Tree;
class PackedScene;

// What a pause does to a node and all it has: timers, tweens, animations, particles, sounds, physics, input.
enum class PauseMode : std::uint8_t { Inherit, Stops, AlwaysRuns, Disabled };
ENUM_NAMES(PauseMode, Inherit, Stops, AlwaysRuns, Disabled)

enum class Keep : std::uint8_t { LocalTransform, WorldTransform };

// A place in the tree. Child order is drawing order, processing order and group order at every moment. A parent owns
// its children; a node outside of any parent is owned by who holds its std::unique_ptr.
class Node : public Object {
public:
	Node();
	~Node() override;

	// --- What subclasses fill in. Every one of them may change the tree.
	virtual void enter() {} // parents first; fields set by a scene are set before
	virtual void ready() {} // children first, once in a life
	virtual void exit() {}  // children first, last ones first, while the branch still hangs in the tree
	// Nodes whose class overrides none of these cost nothing in a frame. Some classes of the engine use them, so who
	// builds on one of those calls its base's.
	virtual void frame(double delta) {}
	virtual void fixed(double delta) {}
	virtual void input(class InputEvent& event) {} // every event, before controls see it
	virtual void late_input(InputEvent& event) {}  // what no control has taken

	// --- Name and place
	Id name() const { return _name; }
	// A name that a sibling has gets a number at its end.
	void set_name(Id name);
	Node* parent() const { return _parent; }
	std::span<Node* const> children() const { return _children; }
	int index() const;
	Tree* tree() const { return _tree; }
	bool in_tree() const { return _tree; }
	bool is_ready() const { return _was_ready; }
	std::string path() const;
	// The scene file that this node was made from, or the empty id.
	Id scene_path() const { return _scene_path; }

	// --- Changing the tree
	// Enter and ready have run before this returns. Index −1 is the last place.
	Node& add(std::unique_ptr<Node> child, int index = -1);
	template <class T> T& add(std::unique_ptr<T> child, int index = -1) {
		return static_cast<T&>(add(std::unique_ptr<Node>(std::move(child)), index));
	}
	template <class T> T& make_child(Id name, int index = -1) {
		auto child = std::make_unique<T>();
		child->set_name(name);
		return add(std::move(child), index);
	}
	// A place among the siblings; no callbacks run.
	void move_to(int index);
	std::unique_ptr<Node> detach();
	void reparent(Node& parent, Keep keep = Keep::WorldTransform, int index = -1);
	// The whole branch with all its fields, and with children that code has added: a ready() that adds some finds them.
	std::unique_ptr<Node> copy() const;
	// Freed at the end of the step; in a branch outside of the tree, once that enters it or is freed as a whole. A node
	// without a parent belongs to who holds it.
	void free_later();
	// Freed at once, or later when some of its own code is running.
	void free_now();
	bool freeing() const { return _freeing; }

	// --- Finding others; each answers null where there is none
	Node* find(std::string_view path) const; // "a/b", "../x", "."
	template <class T> T* find(std::string_view path) const { return dynamic_cast<T*>(find(path)); }
	Node* child(Id name) const;
	template <class T> T* child(Id name) const { return dynamic_cast<T*>(child(name)); }
	// T may be a class of nodes or an ability.
	template <class T> T* ancestor() const {
		for (Node* node = _parent; node; node = node->_parent)
			if (auto found = dynamic_cast<T*>(node)) return found;
		return nullptr;
	}
	enum class Order : std::uint8_t { DepthFirst, BreadthFirst };
	// The first one below it. Branches that are about to be freed are passed over, as they are by their names.
	Node* first(const std::function<bool(Node&)>& wanted, Order order = Order::DepthFirst,
	            bool with_self = false) const;
	Node* first(Id name, Order order = Order::DepthFirst, bool with_self = false) const;
	template <class T> T* first(Order order = Order::DepthFirst, bool with_self = false) const {
		return dynamic_cast<T*>(first([](Node& node) { return dynamic_cast<T*>(&node) != nullptr; }, order, with_self));
	}
	void each(const std::function<void(Node&)>& call, bool with_self = false) const;
	bool is_ancestor_of(const Node& other) const;

	// --- Groups
	void join_group(Id group);
	void leave_group(Id group);
	bool in_group(Id group) const;
	std::span<const Id> groups() const { return _groups; }

	// --- Processing
	PauseMode pause_mode() const { return _pause_mode; }
	void set_pause_mode(PauseMode mode);
	// Does it run at this moment, in view of pause and modes?
	bool runs() const;
	// It runs neither in a pause nor without one.
	bool disabled() const { return !_runs; }
	void set_frame_enabled(bool on) { switch_callback(Frame, on); }
	void set_fixed_enabled(bool on) { switch_callback(Fixed, on); }
	void set_input_enabled(bool on) { switch_callback(Input | LateInput, on); }
	bool frame_enabled() const { return _switched_on & Frame; }
	bool fixed_enabled() const { return _switched_on & Fixed; }
	bool input_enabled() const { return _switched_on & Input; }
	void set_branch_enabled(bool on); // both callbacks of the whole branch
	int priority() const { return _priority; }
	void set_priority(int priority); // lower runs first

	// --- Time
	// Runs the routine up to its first real wait.
	Routine start(Task<> routine);
	Routine start(Task<> routine, RoutineToken& token);
	// Runs when the deferred queue is drained, unless this node is gone by then. Outside of a tree it waits for one.
	void defer(std::function<void()> call);

	// --- A small store of named values of any node; made when first written to
	Record& store();
	template <class T> T stored(Key<T> key, std::type_identity_t<T> otherwise = {}) const {
		return _store ? _store->get(key, otherwise) : otherwise;
	}

	// When it came into the tree, or was last shown again, in the player's time (Tree::player_time).
	double shown_since() const { return _shown_since; }

	// How many there are in this process, and how many of them are in no tree.
	static int count() { return _count; }
	static int count_outside() { return _outside; }

	Signal<Node&> child_entered;
	Signal<> left_tree;

	FIELDS(Node, Object)

protected:
	// What a class of the engine does just before enter() and exit(), which are left to the game's classes.
	virtual void engine_enter() {}
	virtual void engine_exit() {}
	// A child came, went or moved among its siblings. Not called while a scene is being built.
	virtual void children_changed() {}
	void count_as_just_shown();

private:
	friend class Tree;
	friend class CanvasNode;
	friend class Layer;
	friend class OrderedNodes;
	friend class TreeWalk;
	friend class PackedScene;
	// The callbacks that a tree calls again and again, as bits.
	enum Callback : std::uint8_t { Frame = 1, Fixed = 2, Input = 4, LateInput = 8, All = 15 };
	enum class Kind : std::uint8_t { Plain, Canvas, Layer };

	void attach(Node& child, int index);
	void attach_last(Node& child); // with a name that is free
	std::unique_ptr<Node> copy_branch() const;
	void unlink(Node& child);
	std::unique_ptr<Node> leave(bool moving);
	bool code_is_running() const;
	void mark_as_freeing();
	Id free_name(Id wanted, const Node& child) const;
	void count_children() const;
	Node* child_by_hash(std::uint64_t name) const;
	void inherit_processing();
	void processing_changed();
	void update_callbacks();
	void switch_callback(int callbacks, bool on);
	void know_class();
	void mark_branch_moved();
	bool shown() const;
	void tell_shown(bool on);

	static inline int _count = 0, _outside = 0;

	// What the tree reads for each node in each frame comes first.
	std::uint8_t _calls[2] = {}; // callbacks wanted now: while the game runs, and in a pause
	std::uint8_t _listed = 0;    // the tree's lists that it stands in
	std::uint8_t _has = 0, _switched_on = All;
	std::uint8_t _runs = 0; // bit 0: while the game runs; bit 1: in a pause
	bool _branch_on = true, _branch_runs = true;
	PauseMode _pause_mode = PauseMode::Inherit;
	Kind _kind = Kind::Plain;
	bool _awaits_ready = false, _was_ready = false;
	bool _leaving = false; // exit() was called, but the node still hangs in the tree
	bool _freeing = false;
	bool _visible = true;                // of canvas nodes and layers
	mutable bool _indices_stale = false; // the places of its children
	mutable int _index = 0;
	int _depth = 0;
	int _priority = 0;
	std::uint32_t _stay = 0;  // how often it has entered a tree
	std::uint32_t _stamp = 0; // tells the entries of lists that still hold from older ones
	Node* _parent = nullptr;
	Tree* _tree = nullptr;
	std::vector<Node*> _children;
	Id _name, _scene_path;
	std::vector<Id> _groups;
	std::unique_ptr<Record> _store;
	double _shown_since = 0;
	std::unique_ptr<std::vector<std::function<void()>>> _early_calls; // deferred while it was outside of a tree
};

// A long-lived node directly under the tree's root, by its class; null where a tree has none. T may be an ability too.
// It is found once for each class and remembered by the tree in a place of its own.
int new_singleton_place();
void* find_singleton(const Node& from, int place, void* (*as)(Node&));
template <class T> T* singleton(const Node& from) {
	static const int place = new_singleton_place();
	return static_cast<T*>(find_singleton(from, place, [](Node& node) -> void* { return dynamic_cast<T*>(&node); }));
}
