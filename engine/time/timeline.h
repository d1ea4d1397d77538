#pragma once
#include "engine/time/belonging.h"
#include "engine/time/property.h"
#include "engine/time/task.h"

class Node;
class Tree;

// The time that passes in a frame, in seconds. of() gives the part that counts for a certain node, considering pause
// and speed.
struct TimePassed {
	double real, game;
	bool paused;
	// Tolerance for rounding errors, in seconds: a wait of one second must end after exactly sixty steps of 1/60 s.
	static constexpr double rounding = 1e-9;

	double of(const Node& node, TimeOptions options) const;
	// Subtracts the time that passes for a node from `left`. Returns whether the time is up.
	bool count_down(double& left, const Node& node, TimeOptions options) const;
};

// Something that moves with time: a timer, a tween, an animation player, an emitter of particles. It first advances in
// the frame after its start, so it never ends too early.
class Timed : public Linked<Timed> {
public:
	virtual void advance(const TimePassed& passed) = 0;
	// Shows the state at the start. Called before the first frame is drawn, since advance() is not called in that
	// frame.
	virtual void show_start() {}

protected:
	~Timed() = default;

private:
	friend class Timeline;
	std::uint64_t _began_in = 0; // number of the frame or fixed step in which this began
	bool _start_shown = false;
};

// Calls advance() for everything in a tree that moves with time.
class Timeline {
public:
	explicit Timeline(Tree& tree) : _tree(tree) {}
	// Advances everything that uses `fixed_time`: first the animation players, then the timers.
	void fixed_step(double delta);
	// Moves timers, tweens, the other animation players, and last the particles, so that emitters are already at their
	// new places.
	void frame(double real_delta, double game_delta);
	// Calls show_start() for everything that began in this frame. Runs before layout and drawing.
	void show_starts();

	enum Kind : std::uint8_t { Timers, Tweens, Players, Emitters, FixedPlayers, FixedTimers, kinds };
	void begin(Timed& timed, Kind kind);
	// Continues something that was stopped. Unlike after begin(), it already advances in this frame.
	void go_on(Timed& timed, Kind kind);

	// The number of a new tween; later tweens have higher numbers.
	std::uint64_t next_tween() { return ++_last_tween; }
	// Returns a list that contains all fields of this object that tweens are moving. Several objects share a list,
	// so it may also contain fields of other objects.
	Links<MovingField>& moving_fields(const Object& owner) { return _moving[owner.object_id() % std::size(_moving)]; }

private:
	void walk(Kind kind, std::uint64_t now, const TimePassed& passed);
	Tree& _tree;
	WalkedLinks<Timed> _lists[kinds];
	Links<MovingField> _moving[256];
	std::uint64_t _last_tween = 0;
	bool _some_began = false;
};

// Calls `call` once after some seconds, unless the node has left the tree by then.
void after(Node& node, double seconds, std::function<void()> call, TimeOptions options = {});
