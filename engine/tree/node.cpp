/*
 * Holds the node tree together: ownership, order, names and lookup of nodes, and the choice of
 * callbacks that run. A parent owns its children through plain pointers; ownership comes in with
 * add() or reparent() and goes out through leave(), which detach(), free_now() and reparent()
 * share. attach() and unlink() change the lists, while the Tree is told separately about entering
 * and leaving. Exit callbacks may free or move nodes, so code after them checks its handles again.
 * Pause mode and branch switch are handed down by processing_changed().
 */
#include "engine/tree/node.h"
#include "engine/system/log.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Node, field_property<&Node::pause_mode, &Node::set_pause_mode>("pause_mode"),
              field_property<&Node::priority, &Node::set_priority>("priority"),
              field_property<&Node::frame_enabled, &Node::set_frame_enabled>("frame_enabled"),
              field_property<&Node::fixed_enabled, &Node::set_fixed_enabled>("fixed_enabled"),
              field_property<&Node::input_enabled, &Node::set_input_enabled>("input_enabled"),
              field_operation<&Node::free_later>("free_later"))

namespace {
// Returns the address of the function that a virtual call would run, to find out whether a class overrides it. Uses the
// layout of GCC and Clang: a pointer to a virtual member function begins with its offset in the vtable, plus 1 on x86
// but not on ARM.
template <class Function> const void* target(const Node& node, Function function) {
	std::ptrdiff_t place[2];
	static_assert(sizeof place == sizeof function);
	std::memcpy(place, &function, sizeof place);
	const std::byte* table;
	std::memcpy(&table, static_cast<const void*>(&node), sizeof table);
	const void* result;
	// An entry at byte offset 32 is stored as 33 on x86 and as 32 on ARM; clearing the lowest bit
	// gives 32 for both.
	std::memcpy(&result, table + (place[0] & ~std::ptrdiff_t(1)), sizeof result);
	return result;
}

template <auto function> bool overrides(const Node& node) {
	static const void* const own = target(Node(), function);
	return target(node, function) != own;
}

// Removes the first part of a path, up to the next '/', and returns it.
std::string_view next_part(std::string_view& path) {
	// "a/b" gives "a" and leaves "b"; "b" gives "b" and leaves an empty path. The limits to size()
	// cover the case without a slash, where find() returns npos.
	auto end = std::min(path.find('/'), path.size());
	auto part = path.substr(0, end);
	path.remove_prefix(std::min(end + 1, path.size()));
	return part;
}
}

Node::Node() { _count++, _outside++; }

Node::~Node() {
	assert(!_parent && !_tree && "a node is freed by free_later(), free_now() or by who holds it");
	while (!_children.empty()) {
		// Take the child out and clear its parent before deleting it, because its destructor
		// asserts that it has no parent.
		Node* child = _children.back();
		_children.pop_back();
		child->_parent = nullptr;
		delete child;
	}
	_count--, _outside--;
}

// --- Callbacks

// Finds out which callbacks the node's class overrides. The others are never called.
void Node::know_class() {
	// This needs the finished object: during Node's constructor the vtable is still that of Node,
	// and no override would be found.
	_has = std::uint8_t((overrides<&Node::frame>(*this) ? Frame : 0) | (overrides<&Node::fixed>(*this) ? Fixed : 0) |
	                    (overrides<&Node::input>(*this) ? Input : 0) |
	                    (overrides<&Node::late_input>(*this) ? LateInput : 0));
}

// Decides again which callbacks are called, after a change of this node or of one above it.
void Node::update_callbacks() {
	// A branch that is switched off loses its frame and fixed callbacks, but keeps those for
	// input.
	std::uint8_t wanted = _has & _switched_on & (_branch_runs ? All : Input | LateInput);
	// Bit 0 of _runs stands for the running game, bit 1 for the paused one. With _runs at 1,
	// _calls[0] gets the wanted callbacks and _calls[1] gets none.
	for (int paused = 0; paused < 2; paused++) _calls[paused] = _tree && (_runs >> paused & 1) ? wanted : 0;
	if (_tree) _tree->list_callbacks(*this);
}

// Reads the parent's results, so the parent must be up to date first. AlwaysRuns wins even below a
// Disabled parent, while no node can switch itself on below a branch that is off.
void Node::inherit_processing() {
	switch (_pause_mode) {
	case PauseMode::Inherit: _runs = _parent ? _parent->_runs : 1; break;
	case PauseMode::Stops: _runs = 1; break;
	case PauseMode::AlwaysRuns: _runs = 3; break;
	case PauseMode::Disabled: _runs = 0; break;
	}
	_branch_runs = _branch_on && (!_parent || _parent->_branch_runs);
}

// Goes from top to bottom, as inherit_processing() needs it. Children without a tree are passed
// over: add() attaches a child without letting it enter while this node is leaving.
void Node::processing_changed() {
	if (!_tree) return;
	inherit_processing();
	update_callbacks();
	for (Node* child : _children)
		if (child->_tree) child->processing_changed();
}

void Node::set_pause_mode(PauseMode mode) {
	if (mode == _pause_mode) return;
	_pause_mode = mode;
	processing_changed();
}

void Node::set_branch_enabled(bool on) {
	if (on == _branch_on) return;
	_branch_on = on;
	processing_changed();
}

void Node::switch_callback(int callbacks, bool on) {
	std::uint8_t switched = std::uint8_t(on ? _switched_on | callbacks : _switched_on & ~callbacks);
	if (switched == _switched_on) return;
	_switched_on = switched;
	update_callbacks();
}

void Node::set_priority(int priority) {
	if (priority == _priority) return;
	_priority = priority;
	if (_tree) _tree->list_again(*this, false);
}

bool Node::runs() const { return _tree && (_runs >> _tree->paused() & 1); }

// --- Name and place

void Node::set_name(Id name) {
	if (name == _name) return;
	_name = _parent ? _parent->free_name(name, *this) : name;
}

// Several children may have an empty name. A name held by a node that is being freed counts as
// free.
Id Node::free_name(Id wanted, const Node& child) const {
	auto holds = [&](const Node* other, Id name) {
		return other != &child && other->_name == name && !other->_freeing;
	};
	if (wanted.empty() || std::ranges::none_of(_children, [&](auto other) { return holds(other, wanted); }))
		return wanted;
	// The name is in use, so count up to a free one: "Slot" becomes "Slot2", "Slot7" becomes "Slot8".
	auto stem_of = [](std::string_view text) { return text.substr(0, text.find_last_not_of("0123456789") + 1); };
	auto number_of = [](std::string_view digits) {
		return digits.size() > 8 ? 0 : std::atoi(std::string(digits).c_str());
	};
	std::string_view stem = stem_of(wanted.text());
	int number = std::max(2, number_of(wanted.text().substr(stem.size())) + 1);
	std::vector<int> taken;
	for (auto other : _children) {
		auto text = other->_name.text();
		if (text.size() > stem.size() && text.starts_with(stem) && stem_of(text) == stem && holds(other, other->_name))
			taken.push_back(number_of(text.substr(stem.size())));
	}
	std::ranges::sort(taken);
	// One pass is enough because the list is sorted: with 2, 3 and 5 taken and a start at 2, the
	// number goes to 3, then to 4, and stays there.
	for (int used : taken)
		if (used == number) number++;
	return Id(std::string(stem) + std::to_string(number));
}

int Node::index() const {
	// Changes of the order just set the mark, and the next reader counts once for all of them.
	if (_parent && _parent->_indices_stale) _parent->count_children();
	return _index;
}

void Node::count_children() const {
	_indices_stale = false;
	for (int i = 0; auto child : _children) child->_index = i++;
}

std::string Node::path() const {
	// The unnamed third child of "Arena", itself a child of the tree's root, gets "/Arena/@2".
	// Outside of a tree the path begins with the name of the topmost node.
	if (!_parent) return _tree ? "/" : _name.str();
	std::string place = _name.empty() ? "@" + std::to_string(index()) : _name.str();
	std::string above = _parent->path();
	return above == "/" ? above + place : above + "/" + place;
}

// --- Changing the tree

void Node::attach_last(Node& child) {
	child._parent = this;
	child._index = int(_children.size());
	_children.push_back(&child);
}

void Node::attach(Node& child, int index) {
	child._name = free_name(child._name, child);
	attach_last(child);
	if (index >= 0 && index < child._index) {
		std::rotate(_children.begin() + index, _children.end() - 1, _children.end());
		_indices_stale = true;
	}
	// Cached world transforms depend on the nodes above, so a new parent makes them stale.
	child.mark_branch_moved();
	children_changed();
}

void Node::unlink(Node& child) {
	// A stored index can be used only while the indices are not stale; otherwise search. Removing
	// the last child shifts no other, so the indices stay valid then.
	auto place = _indices_stale ? std::ranges::find(_children, &child) : _children.begin() + child._index;
	place = _children.erase(place);
	if (place != _children.end()) _indices_stale = true;
	child._parent = nullptr;
	child.mark_branch_moved();
	children_changed();
}

Node& Node::add(std::unique_ptr<Node> child, int index) {
	assert(child && !child->_parent && child.get() != this && !child->is_ancestor_of(*this));
	Node& node = *child.release();
	attach(node, index);
	if (_tree && !_leaving) _tree->enter_branch(node);
	return node;
}

void Node::move_to(int index) {
	if (!_parent) return;
	auto& siblings = _parent->_children;
	int last = int(siblings.size()) - 1, from = this->index(), to = index < 0 || index > last ? last : index;
	if (from == to) return;
	// With the children A B C D, moving index 1 to 3 gives A C D B, and moving index 3 to 1 gives
	// A D B C.
	auto place = siblings.begin();
	if (from < to)
		std::rotate(place + from, place + from + 1, place + to + 1);
	else
		std::rotate(place + to, place + from, place + from + 1);
	_parent->_indices_stale = true;
	if (_tree) _tree->list_again(*this, true);
	_parent->children_changed();
}

std::unique_ptr<Node> Node::detach() { return leave(false); }

// Removes the node from its parent and returns it. Returns null if an exit callback has already moved the node
// elsewhere.
std::unique_ptr<Node> Node::leave(bool moving) {
	if (!_parent) return nullptr;
	Tree* tree = _tree;
	if (tree) {
		Ref<Node> self = this;
		auto stay = _stay;
		tree->exit(*this);
		// The callbacks run by exit() may have freed the node, so test `self` before reading any
		// member. A changed `_stay` or a cleared `_leaving` means that this departure no longer
		// holds, and the node must not be unlinked here.
		if (!self || _stay != stay || !_leaving) return nullptr;
	}
	_parent->unlink(*this);
	std::unique_ptr<Node> held(this);
	if (tree) tree->forget_branch(*this, moving);
	return held;
}

void Node::reparent(Node& parent, Keep keep, int index) {
	if (&parent == _parent) return move_to(index);
	assert(&parent != this && !is_ancestor_of(parent));
	auto canvas = keep == Keep::WorldTransform && _kind == Kind::Canvas ? static_cast<CanvasNode*>(this) : nullptr;
	// Taken before leaving, because the old parent's transform is part of it.
	Transform world = canvas ? canvas->world_transform() : Transform();
	Ref<Node> new_parent = parent;
	// Routines continue after a move within the tree. But if an exit callback removes the new parent from the tree,
	// they must end.
	Tree* tree = _tree;
	// Asked before leaving, to decide whether the routines are kept, and again afterwards; if the
	// answer has changed, they are ended after all. `new_parent` comes before `parent` in the
	// test, since `parent` may be gone.
	auto stays = [&] { return tree && new_parent && parent._tree == tree && !parent._leaving; };
	bool moving = stays();
	auto self = leave(moving);
	if (!self) return;
	if (moving && !stays()) tree->end_times(*self);
	// An exit callback may also have put the new parent below this node, and attaching would then
	// close a circle.
	if (!new_parent || self.get() == &parent || is_ancestor_of(parent)) {
		log_error("[Node] %s is freed: its new parent went while it moved there", _name.c_str());
		if (tree) tree->free_outside(std::move(self));
		return;
	}
	// Set the world transform before the node enters the tree, so that its callbacks already see the right place.
	parent.attach(*self, index);
	if (canvas) canvas->set_world_transform(world);
	Node& node = *self.release();
	if (parent._tree && !parent._leaving) parent._tree->enter_branch(node);
}

namespace {
// Corrects the node handles in a copied branch: a handle that refers to a node of the original branch is changed to the
// corresponding node of the copy.
class CopiedHandles {
public:
	CopiedHandles(const Node& original, Node& copy) : _original(original), _copy(copy) {}

	// Fields without a setter are corrected in place. A handle behind a setter is read into a
	// buffer, corrected and passed to the setter again.
	void correct(Node& node) {
		for (auto& field : node.class_info().fields()) {
			if (!field.setter)
				correct(field.at(&node), *field.type);
			else if (field.type->kind == FieldType::Kind::Node) {
				alignas(Ref<Node>) std::byte handle[sizeof(Ref<Node>)];
				field.type->construct(handle);
				field.get(&node, handle);
				correct(handle, *field.type);
				field.set(&node, handle);
			}
		}
		for (Node* child : node.children()) correct(*child);
	}

private:
	const Node& _original;
	Node& _copy;

	void correct(void* at, const FieldType& type) {
		if (type.kind == FieldType::Kind::Node) {
			auto node = dynamic_cast<Node*>(type.object(at));
			// Handles to nodes outside of the copied branch stay as they are.
			if (node && (node == &_original || _original.is_ancestor_of(*node))) type.take(at, &counterpart(*node));
		} else if (type.each)
			type.each(at, [&](void* element) { correct(element, *type.element); });
		else if (type.kind == FieldType::Kind::Struct)
			for (auto& field : type.class_info().fields())
				if (!field.setter) correct(field.at(at), *field.type);
	}
	Node& counterpart(const Node& node) {
		// Climbs to the original and comes back down through the copy with the same indices, so
		// the third child of the first child is found as such. Both branches must therefore have
		// the same children in the same order.
		return &node == &_original ? _copy : *counterpart(*node.parent()).children()[std::size_t(node.index())];
	}
};
}

std::unique_ptr<Node> Node::copy() const {
	// Two passes are needed, because a handle may refer to a node that is copied later than the
	// one holding it.
	auto made = copy_branch();
	if (made) CopiedHandles(*this, *made).correct(*made);
	return made;
}

std::unique_ptr<Node> Node::copy_branch() const {
	auto& info = class_info();
	// A class without a create function is replaced by a plain Node; the error is logged, and
	// copying goes on with the fields that can be copied.
	auto other = info.create ? static_cast<Node*>(info.create()) : new Node;
	std::unique_ptr<Node> made(other);
	if (typeid(*other) != typeid(*this))
		log_error("[Node] %s is not copied whole: its class has no FIELDS or needs arguments", path().c_str());
	copy_fields(*made, *this);
	made->_name = _name;
	made->_scene_path = _scene_path;
	made->_groups = _groups;
	if (_store) made->_store = std::make_unique<Record>(*_store);
	for (Node* child : _children) made->attach_last(*child->copy_branch().release());
	return made;
}

bool Node::code_is_running() const {
	return RunningCode::any([this](Object& owner) {
		auto node = dynamic_cast<Node*>(&owner);
		return node && (node == this || is_ancestor_of(*node));
	});
}

void Node::mark_as_freeing() {
	_freeing = true;
	mark_freeing();
}

void Node::free_later() {
	if (!_parent || _freeing) return;
	mark_as_freeing();
	if (_tree) _tree->free_later(*this);
}

void Node::free_now() {
	if (!_parent) return;
	// Deleting the node now would destroy an object whose method has not returned yet. This also
	// covers code of nodes below it.
	if (code_is_running()) return free_later();
	mark_as_freeing();
	Tree* tree = _tree;
	auto held = leave(false);
	// Check again: an exit callback may have moved another node into this branch, and code of that node may be running.
	if (held && tree && code_is_running()) tree->free_outside(std::move(held));
}

// --- Finding other nodes

Node* Node::find(std::string_view path) const {
	// An empty path gives this node, "." and empty parts are skipped, and ".." above the root ends
	// with null.
	auto node = const_cast<Node*>(this);
	if (path.starts_with('/')) {
		while (node->_parent) node = node->_parent;
		path.remove_prefix(1);
	}
	while (node && !path.empty()) {
		auto part = next_part(path);
		if (part == "..")
			node = node->_parent;
		else if (part != "." && !part.empty())
			node = node->child_by_hash(Id::hash(part));
	}
	return node;
}

Node* Node::child(Id name) const { return child_by_hash(name.hash()); }

Node* Node::child_by_hash(std::uint64_t name) const {
	for (auto child : _children)
		if (child->_name.hash() == name && !child->_freeing) return child;
	return nullptr;
}

// Nodes that are being freed are skipped with their branches, but the start node is not tested for
// this. `wanted` must not add or remove nodes, since the search runs over the live lists of
// children.
Node* Node::first(const std::function<bool(Node&)>& wanted, Order order, bool with_self) const {
	auto self = const_cast<Node*>(this);
	if (with_self && wanted(*self)) return self;
	if (order == Order::DepthFirst) {
		for (auto child : _children)
			if (auto found = child->_freeing ? nullptr : child->first(wanted, order, true)) return found;
		return nullptr;
	}
	std::vector<Node*> level = _children, next;
	for (; !level.empty(); level.swap(next), next.clear())
		for (auto node : level) {
			if (node->_freeing) continue;
			if (wanted(*node)) return node;
			next.insert(next.end(), node->_children.begin(), node->_children.end());
		}
	return nullptr;
}

Node* Node::first(Id name, Order order, bool with_self) const {
	return first([name](Node& node) { return node._name == name; }, order, with_self);
}

// Gathers handles before the first call, so that `call` may change the tree. Nodes freed meanwhile
// are skipped, and nodes added meanwhile are not visited.
void Node::each(const std::function<void(Node&)>& call, bool with_self) const {
	std::vector<Ref<Node>> nodes;
	auto collect = [&](auto& collect, Node& node) -> void {
		nodes.push_back(node);
		for (auto child : node._children) collect(collect, *child);
	};
	collect(collect, const_cast<Node&>(*this));
	for (std::size_t i = with_self ? 0 : 1; i < nodes.size(); i++)
		if (nodes[i]) call(*nodes[i]);
}

bool Node::is_ancestor_of(const Node& other) const {
	for (Node* node = other._parent; node; node = node->_parent)
		if (node == this) return true;
	return false;
}

// --- Groups, deferred calls, stored values

void Node::join_group(Id group) {
	if (in_group(group)) return;
	_groups.push_back(group);
	if (_tree) _tree->join(*this, group);
}

void Node::leave_group(Id group) {
	if (std::erase(_groups, group) && _tree) _tree->leave(*this, group);
}

bool Node::in_group(Id group) const { return std::ranges::find(_groups, group) != _groups.end(); }

// Outside of a tree the calls are kept in the node, in the order in which they were deferred.
void Node::defer(std::function<void()> call) {
	if (_tree) return _tree->defer(*this, std::move(call));
	if (!_early_calls) _early_calls = std::make_unique<std::vector<std::function<void()>>>();
	_early_calls->push_back(std::move(call));
}

Record& Node::store() {
	if (!_store) _store = std::make_unique<Record>();
	return *_store;
}
