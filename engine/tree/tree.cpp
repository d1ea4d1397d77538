#include "engine/tree/tree.h"
#include "engine/data/resources.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "engine/sound/device.h"
#include "engine/system/clock.h"
#include "engine/system/counters.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"

struct Tree::Lists {
	struct Deferred {
		Ref<Object> owner;
		std::function<void()> call;
	};
	struct Singleton {
		Ref<Node> node;
		void* as = nullptr;   // the node, already cast to the wanted class, since the cast is slow
		int searched_at = -1; // `root_changes` at the time of the last search
	};
	OrderedNodes frame{Node::Frame}, fixed{Node::Fixed}, input{Node::Input}, late_input{Node::LateInput};
	std::unordered_map<Id, OrderedNodes> groups;
	std::vector<Deferred> queue;
	std::vector<Ref<Node>> to_free, leaving;
	// Nodes that were removed from the tree but not freed yet, since their code may still be running.
	std::vector<std::unique_ptr<Node>> cast_out;
	std::vector<std::unique_ptr<InputEvent>> events;
	std::vector<Singleton> singletons;
	int root_changes = 0;

	// Frees the nodes in `cast_out`. Call this only while no code of a node is running.
	void free_cast_out() {
		if (!cast_out.empty()) std::exchange(cast_out, {}).clear();
	}
};

namespace {
// The most seconds that loading in the background may take in each frame.
constexpr double loading_share = 0.004;
// The longest normal time between two frames, in seconds. A longer gap means that the machine was suspended.
constexpr double longest_gap = 2;

// The default for a tree without files: nothing can be read or written.
std::unique_ptr<Files> no_files() {
	auto files = std::make_unique<Files>("/dev/null");
	files->fault = [](Files::Operation, std::string_view) { return FileError::Missing; };
	return files;
}
}

// One stay of a node in the tree. It ends when the node begins to leave, even if the node enters again immediately
// afterwards.
class Tree::Stay {
public:
	explicit Stay(Node& node) : _node(node), _number(node._stay) {}
	bool lasts() const { return _node && _node->_tree && !_node->_leaving && _node->_stay == _number; }
	Node& node() const { return *_node; }

private:
	Ref<Node> _node;
	std::uint32_t _number;
};

// Calls `call` with each child that `wanted` accepts. Since a call may change the list of children, the search starts
// again after each call, until there is no wanted child left.
template <class Wanted, class Call> void Tree::visit_children(const Stay& parent, From from, Wanted wanted, Call call) {
	for (bool found = true; found;) {
		found = false;
		for (std::size_t i = 0; parent.lasts() && i < parent.node()._children.size(); i++) {
			auto& children = parent.node()._children;
			Node& child = *children[from == From::First ? i : children.size() - 1 - i];
			if (!wanted(child)) continue;
			found = true;
			call(child);
		}
	}
}

TreeSetup::TreeSetup() = default;
TreeSetup::TreeSetup(TreeSetup&&) noexcept = default;
TreeSetup::~TreeSetup() = default;

Tree::Tree(TreeSetup setup)
    : _setup(std::move(setup)), _counters(std::make_unique<Counters>()), _lists(std::make_unique<Lists>()),
      _view_size(_setup.view_size) {
	if (!_setup.renderer) _setup.renderer = std::make_unique<NullRenderer>();
	if (!_setup.sound) _setup.sound = std::make_shared<SoundDevice>();
	if (!_setup.clock) _setup.clock = std::make_unique<Clock>();
	if (!_setup.random) _setup.random = std::make_unique<Random>();
	if (!_setup.files) _setup.files = no_files();
	if (!_setup.device) _setup.device = std::make_unique<Device>();
	if (!_setup.resources) _setup.resources = std::make_shared<Resources>();
	_physics = std::make_unique<Physics>(*this);
	_timeline = std::make_unique<Timeline>(*this);
	_routines = std::make_unique<Routines>(*this);
	_layout = std::make_unique<Layout>(*this);
	_root = std::make_unique<Node>();
	enter_branch(*_root);
}

Tree::~Tree() {
	exit(*_root);
	forget_branch(*_root, false);
	_root.reset();
}

// --- Entering and leaving

void Tree::enter_branch(Node& top) {
	Ref<Node> still_there = top;
	enter(top);
	if (still_there && top._tree == this) make_ready(top);
}

void Tree::enter(Node& node) {
	node._tree = this;
	node._leaving = false;
	node._awaits_ready = true;
	node.count_as_just_shown();
	node._stay++;
	node._depth = node._parent ? node._parent->_depth + 1 : 0;
	node.inherit_processing();
	node.know_class();
	list(node);
	_counters->nodes_in_tree++;
	Node::_outside--;
	if (node._parent == _root.get()) _lists->root_changes++;
	if (node._freeing) free_later(node);
	if (auto calls = std::move(node._early_calls))
		for (auto& call : *calls) defer(node, std::move(call));

	RunningCode code(node);
	Stay stay(node);
	node.engine_enter();
	if (!stay.lasts()) return;
	node.enter();
	if (stay.lasts() && node._parent) node._parent->child_entered(node);
	if (stay.lasts()) node_added(node);
	visit_children(
	    stay, From::First, [](Node& child) { return !child._tree; }, [this](Node& child) { enter(child); });
}

void Tree::make_ready(Node& node) {
	node._awaits_ready = false;
	RunningCode code(node);
	Stay stay(node);
	auto waits = [](Node& child) { return child._awaits_ready; };
	visit_children(stay, From::First, waits, [this](Node& child) { make_ready(child); });
	if (!stay.lasts() || node._was_ready) return;
	node._was_ready = true;
	node.ready();
}

void Tree::exit(Node& node) {
	RunningCode code(node);
	Stay stay(node);
	auto is_there = [](Node& child) { return child._tree && !child._leaving; };
	visit_children(stay, From::Last, is_there, [this](Node& child) { exit(child); });
	if (!stay.lasts()) return;
	node._leaving = true;
	node.engine_exit();
	if (code.owner && node._leaving) node.exit();
}

void Tree::forget_branch(Node& top, bool moving) {
	// Take the whole branch out of the lists before any game code runs.
	auto nodes = std::exchange(_lists->leaving, {});
	forget(top, moving, nodes);
	if (top._depth == 1) _lists->root_changes++;
	_lists->frame.has_stale_entries();
	_lists->fixed.has_stale_entries();
	_lists->input.has_stale_entries();
	_lists->late_input.has_stale_entries();
	// End all routines before left_tree is emitted: a routine that waits for this signal must not continue.
	for (auto& node : nodes)
		if (!moving && node) _routines->left_tree(*node);
	for (auto& node : nodes)
		if (node) node->left_tree();
	nodes.clear();
	_lists->leaving = std::move(nodes);
}

void Tree::end_times(Node& top) {
	top.each([this](Node& node) { release_pause(node), _routines->left_tree(node); }, true);
}

void Tree::forget(Node& node, bool moving, std::vector<Ref<Node>>& nodes) {
	if (node._tree != this) return;
	for (Node* child : node._children) forget(*child, moving, nodes);
	nodes.push_back(node);
	if (!moving) release_pause(node);
	for (Id group : node._groups) _lists->groups[group].has_stale_entries();
	node._tree = nullptr;
	node._leaving = node._awaits_ready = false;
	node._calls[0] = node._calls[1] = 0;
	node._stamp = 0;
	_counters->nodes_in_tree--;
	Node::_outside++;
}

// --- Lists of nodes by group and by callback

void Tree::list(Node& node) {
	static std::uint32_t last_stamp = 0;
	node._stamp = ++last_stamp;
	node._listed = 0;
	node.update_callbacks();
	for (Id group : node._groups) _lists->groups[group].add(node);
}

void Tree::list_callbacks(Node& node) {
	std::uint8_t wanted = node._calls[0] | node._calls[1];
	auto update = [&](OrderedNodes& nodes, std::uint8_t callback) {
		if (wanted & ~node._listed & callback)
			nodes.add(node);
		else if (node._listed & ~wanted & callback)
			nodes.has_stale_entries();
	};
	update(_lists->frame, Node::Frame);
	update(_lists->fixed, Node::Fixed);
	update(_lists->input, Node::Input);
	update(_lists->late_input, Node::LateInput);
	node._listed |= wanted;
}

void Tree::list_again(Node& top, bool with_children) {
	if (top._tree != this) return;
	for (auto nodes : {&_lists->frame, &_lists->fixed, &_lists->input, &_lists->late_input}) nodes->has_stale_entries();
	for (Id group : top._groups) _lists->groups[group].has_stale_entries();
	list(top);
	if (with_children)
		for (Node* child : top._children) list_again(*child, true);
}

void Tree::join(Node& node, Id group) { _lists->groups[group].add(node); }
void Tree::leave(Node& node, Id group) { _lists->groups[group].remove(node); }

std::shared_ptr<const OrderedNodes::List> Tree::members(Id group) const {
	static const auto none = std::make_shared<const OrderedNodes::List>();
	auto found = _lists->groups.find(group);
	return found == _lists->groups.end() ? none : found->second.in_order();
}

std::vector<Node*> Tree::group(Id name) const {
	std::vector<Node*> nodes;
	auto list = members(name);
	nodes.reserve(list->size());
	for (auto& entry : *list) nodes.push_back(entry.node.get());
	return nodes;
}

Node* Tree::first_in_group(Id name) const {
	auto list = members(name);
	return list->empty() ? nullptr : list->front().node.get();
}

int Tree::group_size(Id name) const { return int(members(name)->size()); }

// --- Singletons

int new_singleton_place() {
	static int places = 0;
	return places++;
}

void* find_singleton(const Node& from, int place, void* (*as)(Node&)) {
	Tree* tree = from.tree();
	if (!tree) return nullptr;
	auto& all = tree->_lists->singletons;
	if (std::size_t(place) < all.size()) {
		// Use the cached result, even if it is null, unless the root's children have changed since.
		auto& known = all[std::size_t(place)];
		if (known.searched_at == tree->_lists->root_changes) return known.node ? known.as : nullptr;
	}
	return tree->search_singleton(place, as);
}

void* Tree::search_singleton(int place, void* (*as)(Node&)) {
	auto& all = _lists->singletons;
	if (std::size_t(place) >= all.size()) all.resize(std::size_t(place) + 1);
	auto& known = all[std::size_t(place)] = {.searched_at = _lists->root_changes};
	for (Node* node : _root->_children) {
		known.as = node->_freeing ? nullptr : as(*node);
		if (!known.as) continue;
		known.node = node;
		break;
	}
	return known.as;
}

// --- A frame

void Tree::frame(double real_delta) {
	{
		Stopwatch watch(_counters->running.frame);
		run_frame(real_delta);
	}
	_counters->frame_done();
}

void Tree::run_frame(double real_delta) {
	_frame_number++;
	if (real_delta > longest_gap) clock().leave_out(real_delta - longest_gap);
	hand_out_input();
	_lists->free_cast_out();

	double most = most_fixed_steps * fixed_step;
	real_delta = std::min(real_delta, most);
	_player_time += real_delta;
	double delta = std::min(real_delta * _speed * _slow_motion, most);
	_left_over += delta;
	// The small tolerance is for rounding errors: sixty frames of 1/60 s must run exactly sixty steps.
	for (int i = 0; i < most_fixed_steps && _left_over > fixed_step * (1 - 1e-6); i++) {
		_left_over -= fixed_step;
		run_fixed_step();
	}
	_between_steps = std::clamp(_left_over / fixed_step, 0.0, 1.0);

	call_each(_lists->frame, Node::Frame, [delta](Node& node) { node.frame(delta); });
	_timeline->frame(real_delta, delta);
	_routines->frame(real_delta, delta);
	drain_queue();
	free_marked();
	resources().work(loading_share);

	_timeline->show_starts();
	_layout->update();
	before_drawing();
	_setup.sound->frame(clock().microseconds());
	if (_hidden) return;
	Stopwatch watch(_counters->running.drawing);
	_setup.renderer->draw(*this);
}

void Tree::run_fixed_step() {
	Stopwatch watch(_counters->running.fixed);
	_fixed_number++;
	if (!paused()) _game_time += fixed_step;
	_physics->step();
	call_each(_lists->fixed, Node::Fixed, [](Node& node) { node.fixed(fixed_step); });
	_timeline->fixed_step(fixed_step);
	_routines->fixed_step();
	drain_queue();
	free_marked();
}

void Tree::step(double seconds) {
	for (auto frames = std::llround(seconds / fixed_step); frames > 0; frames--) {
		clock().advance(fixed_step);
		frame(fixed_step);
	}
}

template <class Call> void Tree::call_each(OrderedNodes& nodes, std::uint8_t callback, Call call) {
	auto list = nodes.in_order();
	RunningCode code(nullptr);
	for (auto& entry : *list) {
		Node* node = entry.node.get();
		if (!node || !(node->_calls[paused()] & callback)) continue;
		code.owner = entry.node;
		call(*node);
	}
}

void Tree::push_input(std::unique_ptr<InputEvent> event) { _lists->events.push_back(std::move(event)); }

void Tree::hand_out_input() {
	auto events = std::exchange(_lists->events, {});
	for (auto& event : events) {
		call_each(_lists->input, Node::Input, [&](Node& node) { node.input(*event); });
		_layout->input(*event);
		if (event->handled()) continue;
		call_each(_lists->late_input, Node::LateInput, [&](Node& node) {
			if (!event->handled()) node.late_input(*event);
		});
	}
}

void Tree::defer(Object& owner, std::function<void()> call) { _lists->queue.push_back({owner, std::move(call)}); }

void Tree::drain_queue() {
	auto& queue = _lists->queue;
	for (std::size_t i = 0; i < queue.size(); i++) {
		_lists->free_cast_out();
		auto [owner, call] = std::move(queue[i]);
		if (!owner) continue;
		RunningCode code(owner);
		call();
	}
	queue.clear();
}

void Tree::free_later(Node& node) { _lists->to_free.push_back(node); }

void Tree::free_outside(std::unique_ptr<Node> branch) { _lists->cast_out.push_back(std::move(branch)); }

void Tree::free_marked() {
	// Use an index, since exit callbacks may add more nodes to the list while this loop runs.
	auto& marked = _lists->to_free;
	for (std::size_t i = 0; i < marked.size(); i++)
		if (Node* node = marked[i].get()) node->leave(false);
	marked.clear();
	_lists->free_cast_out();
}

// --- Pause

void Tree::hold_pause(Node& owner) {
	if (owner._tree == this && !holds_pause(owner)) _pause_holders.push_back(owner);
}

void Tree::release_pause(const Node& owner) { std::erase(_pause_holders, &owner); }

bool Tree::holds_pause(const Node& owner) const {
	return std::ranges::find(_pause_holders, owner.object_id(), &Ref<Node>::object_id) != _pause_holders.end();
}

// Pauses the sound here and not in the next frame: on some phones, a hidden game runs no more frames, but the sound
// would continue.
void Tree::set_hidden(bool on) {
	if (std::exchange(_hidden, on) != on) _setup.sound->hold(on);
}

// --- Scenes

SceneError Tree::change_scene(Id path) {
	if (!resources().exists(path)) return SceneError::NotFound;
	return change_scene(resources().load<PackedScene>(path));
}

SceneError Tree::change_scene(Res<PackedScene> scene) {
	if (!scene || !scene->node_class()) return SceneError::NotAScene;
	_next_scene = std::move(scene);
	defer(*_root, [this] { enter_next_scene(); });
	if (auto old = _current_scene.get()) {
		old->mark_as_freeing();
		if (auto held = old->detach()) {
			// The old scene exists until the queue is drained, but must not receive any signals in this time.
			held->each([](Node& node) { ConnectionBase::end_all(node); }, true);
			free_outside(std::move(held));
		}
	}
	_current_scene = nullptr;
	return SceneError::None;
}

void Tree::enter_next_scene() {
	// If the scene was changed twice in one frame, only the last change is made.
	auto scene = std::exchange(_next_scene, {});
	if (!scene) return;
	auto made = scene->make();
	_current_scene = *made;
	_root->add(std::move(made));
}

void Tree::set_speed(double speed) { _speed = std::max(speed, 0.0); }

void Tree::set_view_size(Vec2 size) {
	if (size == _view_size) return;
	_view_size = size;
	view_resized();
}
