#pragma once
#include "engine/core/id.h"

class ClassInfo;
class Object;
class ConnectionBase;

// Every object has a place in one global table. An object's number consists of this place and a generation, which
// counts the objects that have used the place. So no number is used twice, and a weak handle can look up whether its
// object still exists.
using ObjectId = std::uint64_t;

enum class Life : std::uint8_t { Gone, Freeing, Alive };

namespace object_table {
struct Place {
	Object* object = nullptr;
	std::uint32_t generation = 1;
	Life life = Life::Gone;
};
inline Place* places = nullptr;
std::uint32_t take(Object* object);
void give_back(std::uint32_t place);
Object* find(ObjectId id);
int count();
}

// The base of nodes and resources. An object has a number, a class with named fields, and connections to signals, which
// end when the object is freed.
class Object {
public:
	Object() : _place(object_table::take(this)), _generation(object_table::places[_place].generation) {}
	// A copy gets a new number and has no connections.
	Object(const Object&) : Object() {}
	Object& operator=(const Object&) { return *this; }
	virtual ~Object();

	ObjectId object_id() const { return ObjectId(_generation) << 32 | _place; }
	static const ClassInfo& static_class();
	virtual const ClassInfo& class_info() const { return static_class(); }
	// Called after a field was set by its name: from data, by an animation, a tween or a debug tool.
	virtual void field_changed(Id field) {}

protected:
	// After this call, `Ref::alive()` returns null, while `Ref::get()` still returns the object.
	void mark_freeing() { object_table::places[_place].life = Life::Freeing; }

private:
	template <class T> friend class Ref;
	friend class ConnectionBase;
	std::uint32_t _place, _generation;
	// Connections in which this object is the listener.
	ConnectionBase* _connections = nullptr;
};

// A weak handle to a node or another object: check it before each use. T may also be an ability (an abstract class that
// is not derived from Object). A forward declaration of T is enough to declare a handle as a member.
template <class T> class Ref {
public:
	using RefTarget = T;

	Ref() = default;
	Ref(std::nullptr_t) {}
	Ref(T* target) {
		if (!target) return;
		const Object* object;
		if constexpr (std::is_base_of_v<Object, T>)
			object = target;
		else
			object = dynamic_cast<const Object*>(target);
		if (!object) return;
		_target = target;
		_place = object->_place;
		_generation = object->_generation;
	}
	Ref(T& target) : Ref(&target) {}
	template <class U>
	requires(!std::same_as<T, U> && std::convertible_to<U*, T*>) Ref(const Ref<U>& other)
	    : _target(other._target), _place(other._place), _generation(other._generation) {}

	Life life() const {
		if (!_target) return Life::Gone;
		auto& place = object_table::places[_place];
		return place.generation == _generation ? place.life : Life::Gone;
	}
	// Returns the object if it still exists, even if it is about to be freed; else null.
	T* get() const { return life() != Life::Gone ? _target : nullptr; }
	// Returns the object, or null if it is gone or about to be freed.
	T* alive() const { return life() == Life::Alive ? _target : nullptr; }
	T* operator->() const { return get(); }
	T& operator*() const { return *get(); }
	explicit operator bool() const { return get() != nullptr; }

	// Whether the handle was never set. A handle whose object is gone is not empty.
	bool empty() const { return !_target; }
	ObjectId object_id() const { return _target ? ObjectId(_generation) << 32 | _place : 0; }
	friend bool operator==(const Ref& a, const Ref& b) { return a.object_id() == b.object_id(); }
	friend bool operator==(const Ref& a, const T* b) { return a.get() == b; }
	friend bool operator==(const Ref& a, std::nullptr_t) { return a.get() == nullptr; }

private:
	template <class U> friend class Ref;
	T* _target = nullptr;
	std::uint32_t _place = 0, _generation = 0;
};

// Marks that code of `owner` is running, from the construction of this guard to its destruction. A node is not freed in
// this time. The tree does this for its callbacks; create a guard for any other call into an object (a resumed routine,
// a timer, a signal).
class RunningCode {
public:
	explicit RunningCode(Ref<Object> owner) : owner(owner), _below(std::exchange(_top, this)) {}
	~RunningCode() { _top = _below; }
	RunningCode(const RunningCode&) = delete;
	template <class Call> static bool any(Call wanted) {
		for (auto code = _top; code; code = code->_below)
			if (auto object = code->owner.get(); object && wanted(*object)) return true;
		return false;
	}
	Ref<Object> owner;

private:
	RunningCode* _below;
	static inline RunningCode* _top = nullptr;
};

template <class T> struct std::hash<Ref<T>> {
	std::size_t operator()(const Ref<T>& ref) const { return std::hash<ObjectId>()(ref.object_id()); }
};
