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
// `co_await` returns true when the wait has ended normally. If the wait was interrupted, for example because the
// animation was stopped, it returns false in the next frame, so that the routine can clean up. When the node leaves the
// tree, its routines are destroyed where they wait; a move to a new parent does not end them. Write a routine as a
// member function, or pass everything by value: the captures of a lambda would be gone after the first wait.

template <class T = void> class Task;

enum class PauseRule : std::uint8_t { WithNode, RunsOn, Stops };

// How time passes for a wait or a tween. If `scaled` is true, it passes at the game's speed, else at the speed of real
// time. `pause` says whether time stands still in a pause.
struct TimeOptions {
	bool scaled = true;
	PauseRule pause = PauseRule::WithNode;
};
// Real time: does not depend on the game's speed and continues in a pause.
constexpr TimeOptions real_time{.scaled = false, .pause = PauseRule::RunsOn};

class RoutineState;

// A handle to a started routine. Destroying the handle does not end the routine.
class Routine {
public:
	Routine() = default;
	bool running() const;
	// Destroys the routine where it waits. If the routine itself is running now, it ends at its next wait.
	void cancel() const;

private:
	friend class RoutineState;
	friend class EndWait;
	explicit Routine(std::shared_ptr<RoutineState> state) : _state(std::move(state)) {}
	std::shared_ptr<RoutineState> _state;
};

// Groups routines so that they can be cancelled together: move_on() cancels all routines that were started with this
// token.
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

// Task and the waits are in engine/time/routines.h. Headers that only declare routines need only this file.
