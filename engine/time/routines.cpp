/*
 * Runs coroutines that belong to nodes. RoutineState::start() takes over a task's coroutine and
 * go_on() resumes it until it suspends in a Wait, which puts itself into a list or connects to a
 * signal. Ending that wait calls go_on() again; frame() and fixed_step() do this for the waits
 * that are due. A state owns itself through _self until end() destroys the coroutine.
 */
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

// --- Routine

bool Routine::running() const { return _state && _state->running(); }

void Routine::cancel() const {
	if (_state) _state->cancel();
}

void RoutineToken::move_on() {
	// Takes the list out first: a cancel can run destructors of coroutine locals, and these may
	// add to this token.
	for (auto& routine : std::exchange(_routines, {})) routine.cancel();
}

void RoutineToken::add(Routine routine) {
	std::erase_if(_routines, [](auto& old) { return !old.running(); });
	_routines.push_back(std::move(routine));
}

Routine Node::start(Task<> routine) { return RoutineState::start(*this, std::move(routine), nullptr); }
Routine Node::start(Task<> routine, RoutineToken& token) {
	return RoutineState::start(*this, std::move(routine), &token);
}

Routine RoutineState::start(Node& owner, Task<> task, RoutineToken* token) {
	auto state = std::make_shared<RoutineState>();
	state->_self = state;
	state->_owner = &owner;
	task._frame.promise().routine = state.get();
	// Emptying the task's frame keeps ~Task() from destroying the coroutine that now belongs to
	// the state.
	state->_root = state->_at = std::exchange(task._frame, {});
	// Outside of a tree no time passes, so the routine runs up to its first wait and ends there.
	if (Tree* tree = owner.tree()) {
		state->_routines = &tree->routines();
		state->_routines->add(owner, *state);
	} else
		state->_ending = true;
	Routine handle(state);
	if (token) token->add(handle);
	state->go_on();
	return handle;
}

RoutineState::~RoutineState() { assert(!_root); }

Object& RoutineState::listener() const { return *_owner; }

void RoutineState::go_on() {
	// end() gives up _self, so this copy keeps the object alive until the return.
	auto self = _self;
	{
		RunningCode code(_owner);
		_runs_now = true;
		std::exchange(_at, {}).resume();
		_runs_now = false;
	}
	if (_root.done())
		end(true);
	else if (_ending)
		end(false);
}

void RoutineState::cancel() {
	if (_runs_now)
		_ending = true;
	else
		end(false);
}

void RoutineState::end(bool came) {
	if (!_root) return;
	auto self = std::move(_self);
	_came = came;
	unlink();
	// Destroy the coroutine. The current Wait object is stored in it and is destroyed, too.
	std::exchange(_root, {}).destroy();
	// After a normal end, waiting routines continue at once with true; after a cancel, they get
	// false in the next frame.
	if (came)
		Wait::end_all(_waits);
	else
		Wait::end_all_later(_waits, false);
}

// --- Waits

void Wait::suspend(std::coroutine_handle<> at, RoutineState& routine) {
	_routine = &routine;
	routine._at = at;
	// A routine that was cancelled while it was running must not wait any more. go_on() destroys it.
	if (!routine._ending) begin();
}

void Wait::end(bool came) {
	unlink();
	_came = came;
	// The resumed coroutine may destroy this wait, so nothing may touch it afterwards.
	_routine->go_on();
}

void Wait::end_later(bool came) {
	auto& routines = _routine->routines();
	_came = came;
	_made_in = routines._tree.frame_number();
	routines._next_frame.add(*this);
}

void Wait::end_all(Links<Wait>& waits) {
	Links<Wait> ended = std::move(waits);
	while (auto wait = ended.first()) wait->end();
}

void Wait::end_all_later(Links<Wait>& waits, bool came) {
	while (auto wait = waits.first()) wait->end_later(came);
}

void FrameWait::begin() { end_later(true); }

void StepWait::begin() {
	auto& routines = routine().routines();
	_made_in = routines._tree.fixed_number();
	routines._next_step.add(*this);
}

void SecondsWait::begin() {
	auto& routines = routine().routines();
	_made_in = routines._tree.frame_number();
	routines._seconds.add(*this);
}

// A routine that ended normally makes `_was_over` true, so co_await does not suspend. A cancelled
// one or an empty handle leaves `_waits` null, and begin() answers false in the next frame.
EndWait::EndWait(const Routine& routine) : EndWait(nullptr, routine._state && routine._state->_came) {
	if (routine.running()) _waits = &routine._state->_waits;
}

void EndWait::begin() {
	if (_waits)
		_waits->add(*this);
	else
		end_later(false);
}

// --- Routines

Routines::~Routines() {
	while (!_belongings.empty()) left_tree(*_belongings.begin()->first);
}

void Routines::left_tree(Node& owner) {
	auto found = _belongings.find(&owner);
	if (found == _belongings.end()) return;
	Links<Belonging> leaving = std::move(found->second);
	_belongings.erase(found);
	while (auto belonging = leaving.first()) {
		// cancel() only marks a routine that is running now, so without this unlink the loop would
		// get the same belonging again.
		belonging->unlink();
		belonging->owner_left();
	}
}

// A wait never ends in the frame or fixed step in which it began.
void Routines::frame(double real_delta, double game_delta) {
	auto now = _tree.frame_number();
	while (auto wait = _next_frame.first()) {
		// Relies on the list being ordered by _made_in. A wait added in frame 7 stops the loop
		// while the number is 7 and ends in frame 8.
		if (wait->_made_in >= now) break;
		wait->end(wait->_came);
	}
	TimePassed passed{real_delta, game_delta, _tree.paused()};
	// Collects first and ends later, because a resumed routine may destroy other waits, even the
	// one in `next`.
	Links<Wait> over;
	for (Wait *wait = _seconds.first(), *next; wait && wait->_made_in < now; wait = next) {
		next = _seconds.after(*wait);
		auto& seconds = static_cast<SecondsWait&>(*wait);
		if (passed.count_down(seconds._left, wait->routine().owner(), seconds._options)) over.add(*wait);
	}
	while (auto wait = over.first()) wait->end();
}

void Routines::fixed_step() {
	auto now = _tree.fixed_number();
	Links<Wait> over;
	for (Wait *wait = _next_step.first(), *next; wait && wait->_made_in < now; wait = next) {
		next = _next_step.after(*wait);
		if (wait->routine().owner().runs()) over.add(*wait);
	}
	while (auto wait = over.first()) wait->end();
}
