#pragma once
#include "engine/core/object.h"
#include "engine/time/belonging.h"
#include "engine/time/task.h"

class AnimationPlayer;
class Node;
class Routines;
class Tree;
class Tween;

// The state of a started routine. It exists from the routine's start to its end.
class RoutineState : public Belonging {
public:
	static Routine start(Node& owner, Task<> task, RoutineToken* token);
	~RoutineState() override;

	Node& owner() const { return *_owner; }
	Object& listener() const;
	Routines& routines() const { return *_routines; }
	bool running() const { return _root != nullptr; }
	void cancel();
	void owner_left() override { cancel(); }

private:
	friend class Wait;
	friend class EndWait;
	void go_on();
	void end(bool came);

	Node* _owner = nullptr;
	Routines* _routines = nullptr;
	// `_root` is the outermost coroutine. `_at` is the innermost one, which is waiting.
	std::coroutine_handle<> _root, _at;
	bool _runs_now = false, _ending = false, _came = false;
	Links<class Wait> _waits;            // other routines that wait for the end of this one
	std::shared_ptr<RoutineState> _self; // keeps this object alive until the routine ends
};

// Base class for everything that a routine can wait for with `co_await`. The wait is stored in the coroutine's memory,
// so it is destroyed together with the routine.
class Wait : public Linked<Wait> {
public:
	virtual ~Wait() = default;
	bool await_ready() const noexcept { return false; }
	template <class Promise> void await_suspend(std::coroutine_handle<Promise> at) {
		suspend(at, *at.promise().routine);
	}
	[[nodiscard]] bool await_resume() const noexcept { return _came; }

	// Ends the wait and continues the routine immediately. `co_await` returns `came`.
	void end(bool came = true);
	// Ends the wait; the routine continues in the next frame.
	void end_later(bool came);
	static void end_all(Links<Wait>& waits);
	static void end_all_later(Links<Wait>& waits, bool came);

protected:
	friend class Routines;
	virtual void begin() = 0;
	RoutineState& routine() const { return *_routine; }

	std::uint64_t _made_in = 0; // number of the frame or fixed step in which the wait began

private:
	void suspend(std::coroutine_handle<> at, RoutineState& routine);
	RoutineState* _routine = nullptr;
	bool _came = false;
};

class FrameWait : public Wait {
	void begin() override;
};

class StepWait : public Wait {
	void begin() override;
};

class SecondsWait : public Wait {
public:
	SecondsWait(double seconds, TimeOptions options) : _left(seconds), _options(options) {}

private:
	friend class Routines;
	void begin() override;
	double _left;
	TimeOptions _options;
};

// Waits for the end of an object that has a list of waits, such as a tween. If the object has ended already, `waits` is
// null.
class EndWait : public Wait {
public:
	EndWait(Links<Wait>* waits, bool came) : _waits(waits), _was_over(!waits && came) {}
	explicit EndWait(const Routine& routine);
	bool await_ready() const noexcept { return _was_over; }
	[[nodiscard]] bool await_resume() const noexcept { return _was_over || Wait::await_resume(); }

private:
	void begin() override;
	Links<Wait>* _waits;
	bool _was_over;
};

namespace routines_detail {
// The type in which a routine stores a signal's value: a weak handle for nodes, a copy for everything else.
template <class T> struct Kept { using Type = std::decay_t<T>; };
template <class T>
requires std::derived_from<T, Object>
struct Kept<T&> {
	using Type = Ref<T>;
};
template <class T>
requires std::derived_from<T, Object>
struct Kept<T*> {
	using Type = Ref<T>;
};

template <class... Values> struct Answer { using Type = std::optional<std::tuple<typename Kept<Values>::Type...>>; };
template <class Value> struct Answer<Value> { using Type = std::optional<typename Kept<Value>::Type>; };
template <> struct Answer<> { using Type = bool; };
}

template <class... Values> class SignalWait : public Wait {
public:
	using Answer = typename routines_detail::Answer<Values...>::Type;

	explicit SignalWait(Signal<Values...>& signal) : _signal(signal) {}
	~SignalWait() override {
		// Remove the connection's pointer to this wait: a running emission may keep the connection alive for a while.
		if (auto connection = _connection) {
			connection->take_wait();
			connection->end();
		}
	}
	[[nodiscard]] Answer await_resume() { return std::move(_answer); }

private:
	struct Connection : Signal<Values...>::Connection {
		explicit Connection(SignalWait& wait) : wait(&wait) {
			this->_call = [](auto& self, Values... values) {
				SignalWait& wait = static_cast<Connection&>(self).take_wait();
				self.end();
				if constexpr (sizeof...(Values) == 0)
					wait._answer = true;
				else
					wait._answer.emplace(values...);
				wait.Wait::end();
			};
		}
		~Connection() override {
			if (wait) wait->_connection = nullptr;
		}
		SignalWait& take_wait() {
			wait->_connection = nullptr;
			return *std::exchange(wait, nullptr);
		}
		void signal_gone() override {
			if (wait) take_wait().end_later(false);
		}
		SignalWait* wait;
	};

	void begin() override {
		auto connection = std::make_unique<Connection>(*this);
		_connection = connection.get();
		_signal.attach(routine().listener(), std::move(connection));
	}

	Signal<Values...>& _signal;
	Connection* _connection = nullptr;
	Answer _answer{};
};

// --- The waits, for use with co_await

// Continues in the next frame, also in a pause.
[[nodiscard]] inline FrameWait next_frame() { return {}; }
// Continues in the next fixed step in which the routine's node runs.
[[nodiscard]] inline StepWait next_fixed_step() { return {}; }
[[nodiscard]] inline SecondsWait wait_seconds(double seconds, TimeOptions options = {}) { return {seconds, options}; }
// Waits for the next emission of a signal. `co_await` returns an optional with the signal's value, or with a tuple if
// there are several; nodes are returned as Ref. For a signal without values, it returns true.
template <class... Values> [[nodiscard]] SignalWait<Values...> wait_for(Signal<Values...>& signal) {
	return SignalWait<Values...>(signal);
}
[[nodiscard]] inline EndWait wait_for(const Routine& routine) { return EndWait(routine); }
[[nodiscard]] EndWait wait_for(const Tween& tween);
// Waits until the current clip has been played to its end. `co_await` returns false if the clip is stopped or replaced.
[[nodiscard]] EndWait wait_for_end(AnimationPlayer& player);
// Waits until the current clip is no longer playing: it has ended, was stopped, or was replaced by another clip.
[[nodiscard]] EndWait wait_until_over(AnimationPlayer& player);

// --- Task

namespace routines_detail {
struct Promise {
	RoutineState* routine = nullptr;
	std::coroutine_handle<> waiting; // the coroutine that waits for this one

	struct End {
		bool await_ready() const noexcept { return false; }
		template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> at) const noexcept {
			auto waiting = at.promise().waiting;
			return waiting ? waiting : std::noop_coroutine();
		}
		void await_resume() const noexcept {}
	};
	std::suspend_always initial_suspend() const noexcept { return {}; }
	End final_suspend() const noexcept { return {}; }
	void unhandled_exception() const noexcept { std::terminate(); }
};

template <class T> struct PromiseOf : Promise {
	std::optional<T> answer;
	Task<T> get_return_object();
	void return_value(T value) { answer.emplace(std::move(value)); }
};
template <> struct PromiseOf<void> : Promise {
	Task<void> get_return_object();
	void return_void() const noexcept {}
};
}

// A routine that has not begun yet. Start it with Node::start(), or run it inside another routine with `co_await`,
// which returns the task's result.
template <class T> class [[nodiscard]] Task {
public:
	using promise_type = routines_detail::PromiseOf<T>;

	Task(Task&& other) noexcept : _frame(std::exchange(other._frame, {})) {}
	Task& operator=(Task&& other) noexcept {
		std::swap(_frame, other._frame);
		return *this;
	}
	~Task() {
		if (_frame) _frame.destroy();
	}

	bool await_ready() const noexcept { return false; }
	template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> waiting) const noexcept {
		_frame.promise().routine = waiting.promise().routine;
		_frame.promise().waiting = waiting;
		return _frame;
	}
	T await_resume() const {
		if constexpr (!std::is_void_v<T>) return std::move(*_frame.promise().answer);
	}

private:
	friend promise_type;
	friend class RoutineState;
	explicit Task(std::coroutine_handle<promise_type> frame) : _frame(frame) {}
	std::coroutine_handle<promise_type> _frame;
};

template <class T> Task<T> routines_detail::PromiseOf<T>::get_return_object() {
	return Task<T>(std::coroutine_handle<PromiseOf>::from_promise(*this));
}
inline Task<void> routines_detail::PromiseOf<void>::get_return_object() {
	return Task<void>(std::coroutine_handle<PromiseOf>::from_promise(*this));
}

// Manages all waiting routines of a tree, and everything else that ends with its node.
class Routines {
public:
	explicit Routines(Tree& tree) : _tree(tree) {}
	~Routines();
	void frame(double real_delta, double game_delta);
	void fixed_step();
	// Called when a node has left the tree: destroys its waiting routines, and ends its tweens and delayed calls.
	void left_tree(Node& owner);
	void add(Node& owner, Belonging& belonging) { _belongings[&owner].add(belonging); }

private:
	friend class Wait;
	friend class FrameWait;
	friend class StepWait;
	friend class SecondsWait;
	Tree& _tree;
	std::unordered_map<Node*, Links<Belonging>> _belongings;
	Links<Wait> _next_frame, _next_step, _seconds;
};
