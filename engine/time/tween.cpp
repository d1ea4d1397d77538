/*
 * Runs tweens: moves, grouped in steps, that change fields or call functions as time passes. The
 * chained calls on the handle fill a shared TweenState, and add() asserts that no move comes after
 * time has begun to pass. Then advance() adds up the time, run_step() applies the values of the
 * current step, and next_step() goes on, loops or ends. The state owns itself through `self` while
 * the tween runs. Applying a value can run code that stops the tween, so `self` is checked
 * afterwards.
 */
#include "engine/time/tween.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

namespace {
constexpr double rounding = TimePassed::rounding;

struct Move : MovingField {
	int step = 0;
	double seconds = 0, delay = 0;
	Ease ease = Ease::Linear;
	Property::Mixable from, to;
	bool start_is_given = false;
	std::function<void(double)> call; // called instead of moving a field

	enum class State : std::uint8_t { Ahead, Moving, Over };
	State state = State::Ahead;

	// At a share of 1 the field gets `to` itself without mixing, so it ends on the exact target
	// value.
	void apply(double share) {
		if (!property) {
			if (call) call(share);
		} else if (auto object = target.get()) {
			Property::Mixable value = to;
			if (share != 1) property->type().mix(&value, &from, &to, share);
			property->set(*object, &value);
		}
	}
	void end() {
		state = State::Over;
		unlink();
	}
};
}

// One run of a tween.
class TweenState : public Timed, public Belonging {
public:
	TweenState(Node& owner, TimeOptions options) : _owner(owner), _options(options) {}

	std::uint64_t made = 0;
	std::deque<Move> moves;
	int last_step = 0;
	int loops = 1;
	Ease ease = Ease::Linear;
	bool came = false;
	Links<Wait> waits;
	std::shared_ptr<TweenState> self; // keeps this object alive until the tween ends

	Node& owner() { return _owner; }
	Move& add(double seconds);
	void advance(const TimePassed& passed) override;
	void show_start() override;
	void owner_left() override { end(false); }
	void end(bool naturally);

private:
	bool run_step();
	bool next_step();
	void begin(Move& move);

	Node& _owner;
	TimeOptions _options;
	bool _begun = false;
	int _step = 0;
	double _time = 0; // seconds since the step began
	double _step_length = 0, _loop_length = 0;
};

Move& TweenState::add(double seconds) {
	assert(!_begun && "all moves are named before the first one begins");
	Move& move = moves.emplace_back();
	move.step = last_step;
	move.seconds = seconds;
	move.ease = ease;
	move.made = made;
	return move;
}

void TweenState::advance(const TimePassed& passed) {
	double time = passed.of(_owner, _options);
	if (time <= 0) return;
	auto alive = self;
	// While this exists, Node::free_now() on the owner or on a node above it is put off to
	// free_later().
	RunningCode code(_owner);
	_begun = true;
	_time += time;
	// If the step has ended, use the rest of the time for the next step.
	while (run_step() && _time >= _step_length - rounding) {
		// With 0.25 s passed in a step of 0.2 s, the next step starts at 0.05 s. The limit at 0 is
		// needed because a step may end up to `rounding` early.
		_time = std::max(0.0, _time - _step_length);
		if (!next_step()) return;
	}
}

// Sets all values of the current step. Returns false if the tween was stopped by code that ran because of a new value.
bool TweenState::run_step() {
	// Measured again over the step's finished moves too: the step lasts as long as its longest
	// move including the delay.
	_step_length = 0;
	for (auto& move : moves) {
		if (move.step != _step) continue;
		_step_length = std::max(_step_length, move.delay + move.seconds);
		double time = _time - move.delay;
		if (move.state == Move::State::Over || time < -rounding) continue;
		if (move.state == Move::State::Ahead) begin(move);
		if (move.state == Move::State::Over) continue;
		// A move of 0 seconds is over as soon as it begins, so the division below does not see a
		// 0.
		bool last = time >= move.seconds - rounding;
		if (last) move.end();
		move.apply(last ? 1 : eased(move.ease, time / move.seconds));
		if (!self) return false;
	}
	return true;
}

// Goes to the next step. Returns false if the tween has ended or has nothing more to do in this frame.
bool TweenState::next_step() {
	_loop_length += _step_length;
	if (++_step <= last_step) return true;
	// With `loops` at 3 the count goes to 2, 1 and 0, and the third pass ends the tween. A count
	// of 0 or below repeats until the tween is stopped.
	if (loops > 0 && --loops == 0) return end(true), false;
	_step = 0;
	for (auto& move : moves) move.state = Move::State::Ahead;
	// A loop without any length waits for the next frame here; going on at once could keep
	// advance() spinning forever.
	return std::exchange(_loop_length, 0) > 0;
}

// Settles which move keeps the field. If tweens numbered 5 and 8 both move it, the move of tween 8
// stays, whichever begins first. Within one tween the numbers are equal, and the move that begins
// later wins.
void TweenState::begin(Move& move) {
	move.state = Move::State::Moving;
	if (!move.property) return;
	auto object = move.target.get();
	if (!object) return move.end();
	// Read anew in each loop, so without from() a repeated move starts at the value that the field
	// has by then.
	if (!move.start_is_given) move.property->get(*object, &move.from);
	auto& moving = _owner.tree()->timeline().moving_fields(*object);
	for (MovingField *other = moving.first(), *next; other; other = next) {
		next = moving.after(*other);
		if (!other->same_field(move)) continue;
		if (other->made > move.made) return move.end();
		static_cast<Move*>(other)->end();
	}
	moving.add(move);
}

// Puts undelayed moves of the first step on their given start value. This does not begin them, so
// it takes the field from no other tween.
void TweenState::show_start() {
	RunningCode code(_owner);
	for (auto& move : moves) {
		if (move.step != 0 || move.delay > 0 || !move.start_is_given) continue;
		move.apply(0);
		if (!self) return;
	}
}

// Emptying `self` first makes running() false and further calls return at once, also for code that
// runs from here. `alive` holds the object until the function returns.
void TweenState::end(bool naturally) {
	if (!self) return;
	auto alive = std::move(self);
	came = naturally;
	Timed::unlink();
	Belonging::unlink();
	for (auto& move : moves) move.unlink();
	if (naturally)
		Wait::end_all(waits);
	else
		Wait::end_all_later(waits, false);
}

// --- Tween, the handle to a TweenState

Tween tween(Node& owner, TimeOptions options) {
	auto state = std::make_shared<TweenState>(owner, options);
	// Outside of a tree no time passes, and the tween never runs.
	if (Tree* tree = owner.tree()) {
		state->self = state;
		state->made = tree->timeline().next_tween();
		tree->routines().add(owner, *state);
		tree->timeline().begin(*state, Timeline::Tweens);
	}
	return Tween(state);
}

Tween& Tween::begin_move(Object* target, Id field, double seconds) {
	if (!target) target = &_state->owner();
	Move& move = _state->add(seconds);
	move.target = target;
	move.property = Property::find(target->class_info(), field);
	if (move.property && move.property->can_mix()) return *this;
	log_error("[Tween] %s has no field \"%s\" that can be moved", target->class_info().name.c_str(), field.c_str());
	// The move stays, so the step keeps its length, but without a property it changes nothing.
	move.property.reset();
	return *this;
}

Tween& Tween::add_call(double seconds, std::function<void(double)> call) {
	Move& move = _state->add(seconds);
	move.call = std::move(call);
	move.start_is_given = true;
	return *this;
}

Tween& Tween::call(std::function<void()> call) {
	_state->add(0).call = [call = std::move(call)](double) { call(); };
	return *this;
}

Tween& Tween::wait(double seconds) {
	_state->add(seconds);
	return *this;
}

Tween& Tween::then() {
	_state->last_step++;
	return *this;
}

Tween& Tween::put_number(double value, End end) {
	if (_state->moves.empty() || !_state->moves.back().property) return *this;
	Move& move = _state->moves.back();
	auto& type = move.property->type();
	auto to = end == End::To ? &move.to : &move.from;
	switch (type.kind) {
	case FieldType::Kind::Int:
	case FieldType::Kind::Real: {
		fields_detail::ValueOnly reader;
		type.read(to, type.kind == FieldType::Kind::Int ? Value(round_to_int(value)) : Value(value), reader);
		if (end == End::From) move.start_is_given = true;
		return *this;
	}
	default: return put_value(&value, field_type<double>(), end);
	}
}

Tween& Tween::put_value(const void* value, const FieldType& type, End end) {
	if (_state->moves.empty() || !_state->moves.back().property) return *this;
	Move& move = _state->moves.back();
	if (&type != &move.property->type()) {
		log_error("[Tween] a value of the wrong type for a field of %s", move.target->class_info().name.c_str());
		move.property.reset();
		return *this;
	}
	type.copy(end == End::To ? &move.to : &move.from, value);
	if (end == End::From) move.start_is_given = true;
	return *this;
}

Tween& Tween::ease(Ease ease) {
	(_state->moves.empty() ? _state->ease : _state->moves.back().ease) = ease;
	return *this;
}

Tween& Tween::delay(double seconds) {
	if (!_state->moves.empty()) _state->moves.back().delay = seconds;
	return *this;
}

Tween& Tween::loop(int times) {
	_state->loops = times;
	return *this;
}

void Tween::stop() const {
	if (_state) _state->end(false);
}

bool Tween::running() const { return _state && _state->self; }

EndWait wait_for(const Tween& tween) {
	auto& state = tween._state;
	// A tween that is over gives no list to wait in; `came` then tells whether it ran to its
	// natural end.
	return EndWait(tween.running() ? &state->waits : nullptr, state && state->came);
}
