#pragma once
#include "engine/core/resource.h"
#include "engine/tree/ordered_nodes.h"

class CanvasNode;
class Clock;
class Counters;
class Device;
class Files;
class InputEvent;
class Layout;
class Physics;
class Random;
class Renderer;
class Resources;
class Routines;
class SoundDevice;
class Timeline;

// Says which part of the world is on the screen. Implemented by Camera.
class WorldView {
public:
	virtual ~WorldView() = default;
	virtual Transform world_to_screen() const = 0; // in design pixels of the view
};

// The services of a tree. For a service that is not set, the tree uses a default: no screen, no sound, the real clock,
// no data.
struct TreeSetup {
	std::unique_ptr<Renderer> renderer;
	std::shared_ptr<SoundDevice> sound;
	std::unique_ptr<Clock> clock;
	std::unique_ptr<Random> random;
	std::unique_ptr<Files> files;
	std::unique_ptr<Device> device;
	std::shared_ptr<Resources> resources; // several trees may share these, to load data only once
	Vec2 view_size{360, 780};             // design pixels

	TreeSetup();
	TreeSetup(TreeSetup&&) noexcept;
	~TreeSetup();
};

enum class SceneError : std::uint8_t { None, NotFound, NotAScene };

// The tree of nodes: runs the frames and gives nodes access to services such as files and sound. It uses no global
// state, so several trees can exist at the same time.
class Tree {
public:
	explicit Tree(TreeSetup setup = {});
	~Tree();
	Tree(const Tree&) = delete;
	Tree& operator=(const Tree&) = delete;

	Node& root() { return *_root; }

	// --- Frames
	static constexpr double fixed_step = 1.0 / 60;
	static constexpr int most_fixed_steps = 8;
	// Runs one whole frame: input, fixed steps, frame callbacks, timers and tweens, the queue, freeing, layout,
	// drawing.
	void frame(double real_delta);
	// For tests: runs frames of 1/60 s for this time. If the test has replaced the system's clock, that clock advances,
	// too.
	void step(double seconds);
	std::uint64_t frame_number() const { return _frame_number; }
	std::uint64_t fixed_number() const { return _fixed_number; }
	double game_time() const { return _game_time; } // stands still in a pause
	// The time as the player sees it, in seconds: it continues in a pause and does not depend on the game's speed. A
	// long stall, in which the player sees nothing new, adds only a short time.
	double player_time() const { return _player_time; }
	double speed() const { return _speed; }
	void set_speed(double speed); // 0 and up
	// A second factor for the speed of the game, for slow motion. It is separate from `speed`, so slow motion need not
	// save and restore `speed`.
	void set_slow_motion(double factor) { _slow_motion = factor; }
	// The moment that is drawn, for interpolation: 0 is the fixed step before the last one, 1 is the last one.
	double between_steps() const { return _between_steps; }

	// --- Pause: the game is paused while at least one node holds the pause. A node that leaves the tree releases its
	// hold. So several panels can pause the game independently.
	bool paused() const { return _hidden || !_pause_holders.empty(); }
	void hold_pause(Node& owner); // has no effect if this node holds the pause already
	void release_pause(const Node& owner);
	bool holds_pause(const Node& owner) const;

	// Whether the game is hidden: its window is minimised, or the phone shows another app. A hidden game is paused and
	// silent, and draws nothing.
	bool hidden() const { return _hidden; }
	void set_hidden(bool on);

	// Puts a call into the queue. The queue runs in order after each fixed step and in each frame, including calls that
	// are added during the run. A call is dropped if its owner is gone.
	void defer(Object& owner, std::function<void()> call);

	// --- Groups: members in tree order. The returned lists do not change when nodes enter or leave.
	std::vector<Node*> group(Id name) const;
	Node* first_in_group(Id name) const;
	int group_size(Id name) const;
	// For loops that end early: unlike group(), this does not copy the list.
	std::shared_ptr<const OrderedNodes::List> members(Id name) const;
	template <class Call> void each_in_group(Id name, Call call) const {
		auto nodes = members(name);
		for (auto& entry : *nodes)
			if (Node* node = entry.node.get()) call(*node);
	}

	// --- Scenes: the old scene leaves the tree immediately, the new one enters when the queue runs next
	SceneError change_scene(Id path);
	SceneError change_scene(Res<PackedScene> scene);
	Node* current_scene() const { return _current_scene.get(); }

	// --- View
	Vec2 view_size() const { return _view_size; }
	void set_view_size(Vec2 size);

	Ref<WorldView> camera; // the window's current camera; if null, world coordinates are screen coordinates

	Signal<Node&> node_added;
	Signal<> view_resized, focus_regained, before_drawing;

	// --- Services
	Clock& clock() { return *_setup.clock; }
	Random& random() { return *_setup.random; }
	Files& files() { return *_setup.files; }
	Device& device() { return *_setup.device; }
	Resources& resources() { return *_setup.resources; }
	Renderer& renderer() { return *_setup.renderer; }
	SoundDevice& sound() { return *_setup.sound; }
	Physics& physics() { return *_physics; }
	Timeline& timeline() { return *_timeline; } // runs timers, tweens and animation players
	Routines& routines() { return *_routines; }
	Layout& layout() { return *_layout; }
	Counters& counters() { return *_counters; }

	// Adds an input event. Nodes get it at the beginning of the next frame().
	void push_input(std::unique_ptr<InputEvent> event);
	bool quit_requested() const { return _quit; }
	void request_quit() { _quit = true; }

protected:
	double _player_time = 0; // protected, so that tests can advance it while a finger is down

private:
	friend class Node;
	// When a branch enters, enter() is called for all its nodes, then ready(). When a branch leaves, exit() is called
	// for all its nodes while they are still in the tree. Then the nodes are removed from all lists.
	class Stay;
	enum class From : std::uint8_t { First, Last };
	template <class Wanted, class Call>
	static void visit_children(const Stay& parent, From from, Wanted wanted, Call call);
	void enter_branch(Node& top);
	void enter(Node& node);
	void make_ready(Node& node);
	void exit(Node& node);
	void forget_branch(Node& top, bool moving);
	// Ends the routines and pause holds of a branch. Not called for a move within the tree.
	void end_times(Node& top);
	void forget(Node& node, bool moving, std::vector<Ref<Node>>& to_tell);
	// Gives the nodes of a branch new entries in all lists, after the branch's place in the tree has changed.
	void list_again(Node& top, bool with_children);
	void list(Node& node);
	void list_callbacks(Node& node);
	void join(Node& node, Id group);
	void leave(Node& node, Id group);
	void free_later(Node& node);
	void free_outside(std::unique_ptr<Node> branch);
	friend void* find_singleton(const Node&, int, void* (*)(Node&));
	void* search_singleton(int place, void* (*as)(Node&));

	template <class Call> void call_each(OrderedNodes& nodes, std::uint8_t callback, Call call);
	void enter_next_scene();
	void hand_out_input();
	void run_frame(double real_delta);
	void run_fixed_step();
	void drain_queue();
	void free_marked();

	TreeSetup _setup;
	std::unique_ptr<Counters> _counters;
	std::unique_ptr<Physics> _physics;
	std::unique_ptr<Timeline> _timeline;
	std::unique_ptr<Routines> _routines;
	std::unique_ptr<Layout> _layout;
	// Lists of nodes, the queue, and what is marked for freeing.
	struct Lists;
	std::unique_ptr<Lists> _lists;
	std::unique_ptr<Node> _root;
	Ref<Node> _current_scene;
	Vec2 _view_size;
	std::uint64_t _frame_number = 0, _fixed_number = 0;
	double _game_time = 0, _speed = 1, _slow_motion = 1, _left_over = 0, _between_steps = 0;
	Res<PackedScene> _next_scene;
	std::vector<Ref<Node>> _pause_holders;
	bool _hidden = false, _quit = false;
};
