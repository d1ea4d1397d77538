#pragma once
#include "engine/core/object.h"

// A signal calls its listeners directly, in the order in which they were connected. During an emission, listeners may
// connect and disconnect, and may even destroy the signal's owner or other listeners.
//
//     Signal<double> 血量变化;
//     stats.血量变化.connect(*this, &血条::更新);        // this connection ends when the listener is freed
//     stats.血量变化(12.5);
//
// Connecting the same function of the same listener again has no effect. Two lambdas count as the same function if they
// come from the same place in the code and have captured nothing but equal integers or pointers. With other captures,
// each call of connect() makes a new connection. connect() can bind additional values, which are passed after the
// signal's own. A listener may leave out the parameters for the signal's values. Use `const T&` for large values.

class SignalCore;

// One connection. It is listed both in its signal and in its listener, so that either can end it.
class ConnectionBase {
public:
	virtual ~ConnectionBase() = default;
	static void end_all(Object& listener);
	void end();
	Object* listener() const { return _listener; }

protected:
	friend class SignalCore;
	template <class...> friend class Signal;
	void link(Object& listener, SignalCore& core);
	virtual bool same(const ConnectionBase& other) const { return false; }
	// Called when the signal is destroyed before this connection has ended. The connection ends then.
	virtual void signal_gone() {}

	SignalCore* _core = nullptr;
	Object* _listener = nullptr;
	ConnectionBase *_before = nullptr, *_after = nullptr;
	bool _once = false;
};

// Data shared by a signal and its running emissions. It outlives a signal that is destroyed while it is being emitted.
class SignalCore {
public:
	void add(ConnectionBase* connection) { _connections.push_back(connection); }
	void drop(ConnectionBase& connection);
	ConnectionBase* find(const ConnectionBase& like, const Object& listener) const;
	void signal_gone();
	bool has_listeners() const;

private:
	template <class...> friend class Signal;
	void settle();
	std::vector<ConnectionBase*> _connections;
	int _emissions = 0;
	bool _dropped_some = false, _signal_gone = false;
};

namespace signal_detail {
// Whether two functions or bound values are the same; false if their type cannot be compared.
template <class T> bool same(const T& a, const T& b) {
	if constexpr (std::is_empty_v<T>)
		return true;
	else if constexpr (std::equality_comparable<T>)
		return a == b;
	else if constexpr (std::has_unique_object_representations_v<T>)
		return std::memcmp(&a, &b, sizeof(T)) == 0;
	else
		return false;
}
}

template <class... Values> class Signal {
public:
	// Base class of this signal's connections. To make a special connection, derive a class from it, set `_call`, and
	// pass the object to attach().
	struct Connection : ConnectionBase {
		void (*_call)(Connection&, Values...) = nullptr;
	};

	Signal() = default;
	// Copying a signal does not copy its connections.
	Signal(const Signal&) {}
	Signal& operator=(const Signal&) { return *this; }
	~Signal() {
		if (_core) _core->signal_gone();
	}

	template <class Listener, class Function, class... Bound>
	ConnectionBase& connect(Listener& listener, Function function, Bound... bound) {
		return add(listener, false, std::move(function), std::move(bound)...);
	}
	template <class Listener, class Function, class... Bound>
	ConnectionBase& connect_once(Listener& listener, Function function, Bound... bound) {
		return add(listener, true, std::move(function), std::move(bound)...);
	}
	void attach(Object& listener, std::unique_ptr<Connection> connection) {
		connection.release()->link(listener, core());
	}
	template <class Listener, class Function, class... Bound>
	void disconnect(Listener& listener, Function function, Bound... bound) {
		if (auto found = search(listener, std::move(function), std::move(bound)...)) found->end();
	}
	template <class Listener, class Function, class... Bound>
	bool connected(Listener& listener, Function function, Bound... bound) const {
		return search(listener, std::move(function), std::move(bound)...) != nullptr;
	}
	bool has_listeners() const { return _core && _core->has_listeners(); }

	void operator()(Values... values) const {
		if (!_core) return;
		SignalCore& core = *_core;
		core._emissions++;
		RunningCode code(nullptr);
		// Listeners that connect during this emission are not called in it, so use the present count.
		for (std::size_t i = 0, count = core._connections.size(); i < count; i++) {
			auto connection = static_cast<Connection*>(core._connections[i]);
			if (!connection->_listener) continue;
			auto call = connection->_call;
			code.owner = connection->_listener;
			if (connection->_once) connection->end();
			call(*connection, values...);
		}
		if (--core._emissions == 0 && (core._dropped_some || core._signal_gone)) core.settle();
	}

private:
	template <class Listener, class Function, class... Bound> struct Bond : Connection {
		Listener* target;
		Function function;
		[[no_unique_address]] std::tuple<Bound...> bound;

		Bond(Listener& listener, Function f, Bound... b)
		    : target(&listener), function(std::move(f)), bound(std::move(b)...) {
			this->_call = [](Connection& self, Values... values) { static_cast<Bond&>(self).call(values...); };
		}
		void call(Values... values) {
			std::apply(
			    [&](auto&... b) {
				    if constexpr (std::is_member_function_pointer_v<Function>) {
					    if constexpr (std::is_invocable_v<Function, Listener&, Values..., Bound&...>)
						    (target->*function)(values..., b...);
					    else
						    (target->*function)(b...);
				    } else {
					    if constexpr (std::is_invocable_v<Function&, Values..., Bound&...>)
						    function(values..., b...);
					    else
						    function(b...);
				    }
			    },
			    bound);
		}
		bool same(const ConnectionBase& other) const override {
			if (typeid(other) != typeid(Bond)) return false;
			auto& like = static_cast<const Bond&>(other);
			return like.target == target && signal_detail::same(like.function, function) &&
			       same_bound(like, std::index_sequence_for<Bound...>());
		}
		template <std::size_t... i> bool same_bound(const Bond& like, std::index_sequence<i...>) const {
			return (signal_detail::same(std::get<i>(like.bound), std::get<i>(bound)) && ...);
		}
	};

	SignalCore& core() {
		if (!_core) _core = new SignalCore;
		return *_core;
	}
	template <class Listener, class Function, class... Bound>
	ConnectionBase* search(Listener& listener, Function function, Bound... bound) const {
		if (!_core) return nullptr;
		Bond<Listener, Function, Bound...> like(listener, std::move(function), std::move(bound)...);
		return _core->find(like, listener);
	}
	template <class Listener, class Function, class... Bound>
	ConnectionBase& add(Listener& listener, bool once, Function function, Bound... bound) {
		auto bond =
		    std::make_unique<Bond<Listener, Function, Bound...>>(listener, std::move(function), std::move(bound)...);
		if (auto found = core().find(*bond, listener)) {
			// The same connection exists already. It ends after one emission only if both calls of connect() wanted
			// this.
			found->_once &= once;
			return *found;
		}
		bond->_once = once;
		bond->link(listener, *_core);
		return *bond.release();
	}

	SignalCore* _core = nullptr;
};
