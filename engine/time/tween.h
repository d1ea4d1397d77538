#pragma once
#include "engine/time/ease.h"
#include "engine/time/property.h"
#include "engine/time/task.h"

class Node;
class TweenState;

// Moves values over time. It belongs to a node and ends when that node leaves the tree.
//
//     tween(*this)
//         .to("position", Vec2{0, -40}, 0.2).ease(Ease::BackOut)      // together
//         .to("tint.a", 1, 0.1).from(0)
//         .then().wait(0.5)                                            // and after these
//         .then().call([this] { free_later(); });
//
// When two tweens move the same field, the one made later wins, and the other goes on without this field. A Tween is
// only a handle: keep it to stop the tween or to wait for its end, or drop it.
class Tween {
public:
	static constexpr int endless = -1;

	Tween() = default;

	// --- Parts of a step; they run at the same time
	// Moves a field of the tween's node, or of another object, or a part of it ("position.x", "tint.a"), from where it
	// is when the move begins.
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
	// Begins a new step: what follows starts when everything in the step before is over.
	Tween& then();

	// --- Changes of the part named last
	template <class T> Tween& from(const T& value) { return put(value, End::From); }
	// Called before the first part, it holds for all of them.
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

// Makes a tween for a node. It begins in this frame.
Tween tween(Node& owner, TimeOptions options = {});
