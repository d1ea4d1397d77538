#pragma once
#include "engine/time/signal.h"

// Waiting routines: coroutines that belong to a node and wait for frames, times, signals, tweens, animations and each other.
//
//     Task<> 宝箱::打开() {
//         play("打开");
//         if (!co_await wait_for(动画->finished)) co_return;
//         if (!co_await wait_seconds(0.3)) co_return;
//         发放奖励();
//     }
//     start(打开());      // runs up to its first wait before the call returns
//
// Every wait answers whether it came to its end; cut short, it answers false in the next frame, so that the routine can
// tidy up. When its node leaves the tree (other than to a new parent), a routine is destroyed where it waits.
// A routine is a member function or takes its parameters by value; a lambda that captures would read freed memory.

class Node;
class Tween;
class AnimationPlayer;

template <class T = void> class Task;

enum class PauseRule : std::uint8_t { WithNode, RunsOn, Stops };

// How a time passes: at game speed or at the clock's, and what a pause does to it.
struct TimeOptions {
	bool scaled = true;
	PauseRule pause = PauseRule::WithNode;
};

class RoutineState;

// A handle to a started routine. It may be kept and copied freely; the routine does not depend on it.
class Routine {
public:
	Routine() = default;
	bool running() const;
	// Destroys it where it waits. If it is running right now, it goes on to its next wait and ends there.
	void cancel();

private:
	friend class Routines;
	explicit Routine(std::shared_ptr<RoutineState> state) : _state(std::move(state)) {}
	std::shared_ptr<RoutineState> _state;
};

// Routines started under a token end when it moves on: a later step makes the earlier ones stale.
class RoutineToken {
public:
	void move_on();
	~RoutineToken() { move_on(); }

private:
	friend class Routines;
	std::vector<Routine> _routines;
};

// The waits and Task itself are in engine/time/routines.h: next_frame() (also in a pause), next_fixed_step(),
// wait_seconds(time, options), wait_for(signal), wait_for(tween), wait_for(routine), wait_for_end(animation player) and
// wait_until_over(animation player). Headers that only declare routines need no more than this one.
