#pragma once
#include "engine/time/ease.h"
#include "engine/time/property.h"
#include "engine/time/task.h"

class Node;
class TweenState;

// Moves values over time. It belongs to a node and ends when that node leaves the tree.
//
//     tween(*this)
//         .to("position", Vec2{0, -40}, 0.2).ease(Ease::BackOut)      // runs together with the next move
//         .to("tint.a", 1, 0.1).from(0)
//         .then().wait(0.5)                                            // begins after both moves
//         .then().call([this] { free_later(); });
//
// If two tweens move the same field, the later tween wins, and the earlier one continues without this field. A Tween is
// only a handle. Keep it if you want to stop the tween or to wait for its end; destroying it does not end the tween.
class Tween {
public:
	static constexpr int endless = -1;

	Tween() = default;

	// --- Parts of a step; they run at the same time
	// Moves a field, or a part of one ("position.x", "tint.a"), from the value that it has when the move begins. The
	// field belongs to the tween's node, or to another given object.
	template <class T> Tween& to(Id field, const T& value, double seconds) {
		return begin_move(nullptr, field, seconds).put(value, End::To);
	}
	template <class T> Tween& to(Object& target, Id field, const T& value, double seconds) {
		return begin_move(&target, field, seconds).put(value, End::To);
	}
	// Calls `call` with every value on the way from `from` to `to`.
	template <class T, class Call> Tween& run(T from, std::type_identity_t<T> to, double seconds, Call call) {
		return add_call(
		    seconds, [from, to, call = std::move(call)](double k) mutable { call(k == 1 ? to : lerp(from, to, k)); });
	}
	Tween& call(std::function<void()> call);
	Tween& wait(double seconds);
	// Begins a new step. It starts when all parts of the previous step have ended.
	Tween& then();

	// --- Options of the part that was added last
	template <class T> Tween& from(const T& value) { return put(value, End::From); }
	// Sets the curve of the motion. If called before the first part, this applies to all parts.
	Tween& ease(Ease ease);
	Tween& delay(double seconds);

	// --- The whole tween
	Tween& loop(int times = endless);

	// Ends the tween; values stay as they are now.
	void stop() const;
	bool running() const;

private:
	friend Tween tween(Node& owner, TimeOptions options);
	friend class TweenState;
	friend class EndWait wait_for(const Tween& tween);
	enum class End : std::uint8_t { From, To };

	explicit Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}
	Tween& begin_move(Object* target, Id field, double seconds);
	Tween& add_call(double seconds, std::function<void(double)> call);
	template <class T> Tween& put(const T& value, End end) {
		if constexpr (std::is_arithmetic_v<T>)
			return put_number(double(value), end);
		else
			return put_value(&value, field_type<T>(), end);
	}
	Tween& put_number(double value, End end);
	Tween& put_value(const void* value, const FieldType& type, End end);

	std::shared_ptr<TweenState> _state;
};

// Creates a tween for a node. It begins in this frame.
Tween tween(Node& owner, TimeOptions options = {});
