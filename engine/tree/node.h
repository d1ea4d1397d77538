#pragma once
#include "engine/core/fields.h"
#include "engine/core/record.h"
#include "engine/time/task.h"

class Tree;
class PackedScene;

// What a pause does to a node and everything that belongs to it: timers, tweens, animations, particles, sounds,
// physics, input.
enum class PauseMode : std::uint8_t { Inherit, Stops, AlwaysRuns, Disabled };
ENUM_NAMES(PauseMode, Inherit, Stops, AlwaysRuns, Disabled)

enum class Keep : std::uint8_t { LocalTransform, WorldTransform };

// A node of the tree. The order of the children is also the order of drawing, of callbacks and in groups. A parent owns
// its children; a node without a parent is owned by the holder of its std::unique_ptr.
class Node : public Object {
public:
	Node();
	~Node() override;

	// --- Callbacks for subclasses. All of them may change the tree.
	virtual void enter() {} // called for parents before children; all fields from data are set already
	virtual void ready() {} // called for children before parents, only when the node enters a tree for the first time
	virtual void exit() {}  // called for children before parents, the last child first; the branch is still in the tree
	// The callbacks below are called only for classes that override them, so nodes of other classes cost no time in a
	// frame. If your base class overrides the same callback, call the base's version in yours.
	virtual void frame(double delta) {}
	virtual void fixed(double delta) {}
	virtual void input(class InputEvent& event) {} // called for every event, before controls get it
	virtual void late_input(InputEvent& event) {}  // called for events that no control has handled

	// --- Name and place
	Id name() const { return _name; }
	// If a sibling already has this name, a number is added to it.
	void set_name(Id name);
	Node* parent() const { return _parent; }
	std::span<Node* const> children() const { return _children; }
	int index() const;
	Tree* tree() const { return _tree; }
	bool in_tree() const { return _tree; }
	bool is_ready() const { return _was_ready; }
	std::string path() const;
	// The path of the scene from which this node was made; empty if there is none.
	Id scene_path() const { return _scene_path; }

	// --- Changing the tree
	// Adds a child at an index; −1 means at the end. If this node is in a tree, the child's enter() and ready() are
	// called before this returns.
	Node& add(std::unique_ptr<Node> child, int index = -1);
	template <class T> T& add(std::unique_ptr<T> child, int index = -1) {
		return static_cast<T&>(add(std::unique_ptr<Node>(std::move(child)), index));
	}
	template <class T> T& make_child(Id name, int index = -1) {
		auto child = std::make_unique<T>();
		child->set_name(name);
		return add(std::move(child), index);
	}
	// Moves the node to another place among its siblings, without calling exit() and enter().
	void move_to(int index);
	std::unique_ptr<Node> detach();
	void reparent(Node& parent, Keep keep = Keep::WorldTransform, int index = -1);
	// Copies the whole branch with all fields. The copy includes children that ready() has added. So ready() must check
	// for them, or the copy gets them twice.
	std::unique_ptr<Node> copy() const;
	// Frees the node at the end of the current step. Outside of a tree, the node is freed when its branch enters one.
	// Does nothing for a node without a parent, since the holder of its std::unique_ptr must free it.
	void free_later();
	// Frees the node immediately. But if code of its branch is running, the node is freed at the end of the step.
	void free_now();
	bool freeing() const { return _freeing; }

	// --- Finding other nodes; null where there is none
	Node* find(std::string_view path) const; // "a/b", "../x", "."
	template <class T> T* find(std::string_view path) const { return object_cast<T>(find(path)); }
	Node* child(Id name) const;
	template <class T> T* child(Id name) const { return object_cast<T>(child(name)); }
	// The nearest ancestor that is a T. T may be a node class or an ability (see Ref).
	template <class T> T* ancestor() const {
		for (Node* node = _parent; node; node = node->_parent)
			if (auto found = object_cast<T>(node)) return found;
		return nullptr;
	}
	enum class Order : std::uint8_t { DepthFirst, BreadthFirst };
	// The first matching node below this one. Like find() and child(), this skips nodes that are about to be freed.
	Node* first(const std::function<bool(Node&)>& wanted, Order order = Order::DepthFirst,
	            bool with_self = false) const;
	Node* first(Id name, Order order = Order::DepthFirst, bool with_self = false) const;
	template <class T> T* first(Order order = Order::DepthFirst, bool with_self = false) const {
		return object_cast<T>(first([](Node& node) { return object_cast<T>(&node) != nullptr; }, order, with_self));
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
	// Whether the node runs at this moment, depending on the pause and the pause modes.
	bool runs() const;
	// Whether the node's own or inherited pause mode is Disabled.
	bool disabled() const { return !_runs; }
	void set_frame_enabled(bool on) { switch_callback(Frame, on); }
	void set_fixed_enabled(bool on) { switch_callback(Fixed, on); }
	void set_input_enabled(bool on) { switch_callback(Input | LateInput, on); }
	bool frame_enabled() const { return _switched_on & Frame; }
	bool fixed_enabled() const { return _switched_on & Fixed; }
	bool input_enabled() const { return _switched_on & Input; }
	void set_branch_enabled(bool on); // switches frame() and fixed() of the whole branch
	int priority() const { return _priority; }
	void set_priority(int priority); // callbacks of nodes with lower numbers are called first

	// --- Time
	// Starts a routine, which runs up to its first wait before this returns.
	Routine start(Task<> routine);
	Routine start(Task<> routine, RoutineToken& token);
	// Puts a call into the tree's queue, which runs after the current step. The call is dropped if this node is gone by
	// then. Outside of a tree, the call waits until the node enters one.
	void defer(std::function<void()> call);

	// --- A small record in which other code can store named values for this node
	Record& store();
	template <class T> T stored(Key<T> key, std::type_identity_t<T> otherwise = {}) const {
		return _store ? _store->get(key, otherwise) : otherwise;
	}

	// When the node entered the tree or last became visible, in seconds of Tree::player_time().
	double shown_since() const { return _shown_since; }

	// The number of all nodes in this process, and of those that are not in a tree.
	static int count() { return _count; }
	static int count_outside() { return _outside; }

	Signal<Node&> child_entered;
	Signal<> left_tree;

	FIELDS(Node, Object)

protected:
	// Called just before enter() and exit(). Classes of the engine override these two, so that the game's subclasses
	// can override enter() and exit() without calling the base.
	virtual void engine_enter() {}
	virtual void engine_exit() {}
	// Called when a child was added, removed or moved among its siblings. Not called while a scene is being built.
	virtual void children_changed() {}
	void count_as_just_shown();

private:
	friend class Tree;
	friend class CanvasNode;
	friend class Layer;
	friend class OrderedNodes;
	friend class TreeWalk;
	friend class PackedScene;
	// The callbacks that a tree calls again and again, as bits of `_calls`, `_listed`, `_has` and `_switched_on`.
	enum Callback : std::uint8_t { Frame = 1, Fixed = 2, Input = 4, LateInput = 8, All = 15 };
	enum class Kind : std::uint8_t { Plain, Canvas, Layer };

	void attach(Node& child, int index);
	void attach_last(Node& child); // no other child may have the child's name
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

	// The tree reads the next members for each node in each frame, so they are placed first, close together in memory.
	std::uint8_t _calls[2] = {}; // the callbacks to call: [0] while the game runs, [1] in a pause
	std::uint8_t _listed = 0;    // callbacks for which the node is in one of the tree's lists
	std::uint8_t _has = 0, _switched_on = All;
	std::uint8_t _runs = 0; // whether the node runs: bit 0 while the game runs, bit 1 in a pause
	bool _branch_on = true, _branch_runs = true;
	PauseMode _pause_mode = PauseMode::Inherit;
	Kind _kind = Kind::Plain;
	bool _awaits_ready = false, _was_ready = false;
	bool _leaving = false; // exit() has been called, but the node is still in the tree
	bool _freeing = false;
	bool _visible = true;                // used by canvas nodes and layers
	mutable bool _indices_stale = false; // `_index` of its children is out of date
	mutable int _index = 0;
	int _depth = 0;
	int _priority = 0;
	std::uint32_t _stay = 0;  // how often the node has entered a tree
	std::uint32_t _stamp = 0; // entries for this node in the tree's lists are out of date if they have another stamp
	Node* _parent = nullptr;
	Tree* _tree = nullptr;
	std::vector<Node*> _children;
	Id _name, _scene_path;
	std::vector<Id> _groups;
	std::unique_ptr<Record> _store;
	double _shown_since = 0;
	// Calls that were deferred while the node was outside of a tree.
	std::unique_ptr<std::vector<std::function<void()>>> _early_calls;
};

// singleton<T>() returns the node of class T directly under the tree's root, or null if there is none. T may also be an
// ability. The result is cached, so the call is quick.
int new_singleton_place();
void* find_singleton(const Node& from, int place, void* (*as)(Node&));
template <class T> T* singleton(const Node& from) {
	static const int place = new_singleton_place();
	return static_cast<T*>(find_singleton(from, place, [](Node& node) -> void* { return dynamic_cast<T*>(&node); }));
}
