#pragma once
#include "engine/time/belonging.h"
#include "engine/time/property.h"
#include "engine/time/task.h"

class Node;
class Tree;

// The time that passes in a frame, in seconds. It is not the same for every node.
struct TimePassed {
	double real, game;
	bool paused;
	// Tolerance in seconds, so that sixty steps of 1/60 s make a whole second.
	static constexpr double rounding = 1e-9;

	double of(const Node& node, TimeOptions options) const;
	// Subtracts the time that passes for a node from `left`. Answers whether nothing is left.
	bool count_down(double& left, const Node& node, TimeOptions options) const;
};

// Something that moves with time: a timer, a tween, an animation player, an emitter of particles. It does not move in
// the frame in which it began, so it takes its full time from there.
class Timed : public Linked<Timed> {
public:
	virtual void advance(const TimePassed& passed) = 0;
	// Called before drawing in the frame in which it began, to show its first state.
	virtual void show_start() {}

protected:
	~Timed() = default;

private:
	friend class Timeline;
	std::uint64_t _began_in = 0; // number of the frame or fixed step
	bool _start_shown = false;
};

// Moves everything in a tree that moves with time.
class Timeline {
public:
	explicit Timeline(Tree& tree) : _tree(tree) {}
	// Moves the animation players and then the timers that use `fixed_time`.
	void fixed_step(double delta);
	// Moves timers, tweens, the other animation players, and then particles, so that these see where the others have
	// led.
	void frame(double real_delta, double game_delta);
	// Calls show_start() for everything that began in this frame. Runs before layout and drawing.
	void show_starts();

	enum Kind : std::uint8_t { Timers, Tweens, Players, Emitters, FixedPlayers, FixedTimers, kinds };
	void begin(Timed& timed, Kind kind);
	// Continues something that had begun earlier and was stopped meanwhile.
	void go_on(Timed& timed, Kind kind);

	// The number of a new tween; later tweens have higher numbers.
	std::uint64_t next_tween() { return ++_last_tween; }
	// A list with all fields of this object that tweens are moving. It also contains fields of some other objects.
	Links<MovingField>& moving_fields(const Object& owner) { return _moving[owner.object_id() % std::size(_moving)]; }

private:
	void walk(Kind kind, std::uint64_t now, const TimePassed& passed);
	Tree& _tree;
	WalkedLinks<Timed> _lists[kinds];
	Links<MovingField> _moving[256];
	std::uint64_t _last_tween = 0;
	bool _some_began = false;
};

// Calls `call` once after a time, unless the node leaves the tree before.
void after(Node& node, double seconds, std::function<void()> call, TimeOptions options = {});
