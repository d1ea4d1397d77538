#pragma once
#include "engine/time/signal.h"

// Waiting routines: coroutines that belong to a node and wait for frames, times, signals, tweens, animations and each
// other.
//
//     Task<> 宝箱::打开() {
//         动画->play("打开");
//         if (!co_await wait_for_end(*动画)) co_return;
//         if (!co_await wait_seconds(0.3)) co_return;
//         发放奖励();
//     }
//     start(打开());      // runs up to its first wait before the call returns
//
// Every wait answers whether it came to its end; cut short, it answers false in the next frame, so that the routine can
// tidy up. When its node leaves the tree (other than to a new parent), a routine is destroyed where it waits.
// A routine is a member function or takes its parameters by value; a lambda that captures would read freed memory.

template <class T = void> class Task;

enum class PauseRule : std::uint8_t { WithNode, RunsOn, Stops };

// How a time passes: at game speed or at the clock's, and what a pause does to it.
struct TimeOptions {
	bool scaled = true;
	PauseRule pause = PauseRule::WithNode;
};
// As the player's own clock has it: at any game speed, and on through a pause.
constexpr TimeOptions real_time{.scaled = false, .pause = PauseRule::RunsOn};

class RoutineState;

// A handle to a started routine. It may be kept and copied freely; the routine does not depend on it.
class Routine {
public:
	Routine() = default;
	bool running() const;
	// Destroys it where it waits. If it is running right now, it goes on to its next wait and ends there.
	void cancel() const;

private:
	friend class RoutineState;
	friend class EndWait;
	explicit Routine(std::shared_ptr<RoutineState> state) : _state(std::move(state)) {}
	std::shared_ptr<RoutineState> _state;
};

// Routines started under a token end when it moves on: a later step makes the earlier ones stale.
class RoutineToken {
public:
	RoutineToken() = default;
	RoutineToken(const RoutineToken&) = delete;
	RoutineToken& operator=(const RoutineToken&) = delete;
	~RoutineToken() { move_on(); }
	void move_on();
	void add(Routine routine);

private:
	std::vector<Routine> _routines;
};

// Task itself and the waits are in engine/time/routines.h. Headers that only declare routines need this one alone.
