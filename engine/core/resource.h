#pragma once
#include "engine/core/fields.h"

enum class CopyDepth : std::uint8_t { Shallow, Deep };

// A definition from data/. There is one object for each path, shared by all its users. Definitions never change after
// loading; to change one, take a private copy with `copy_of`.
class Resource : public Object {
public:
	// The path below data/, such as "objects/技能/核心/猎杀核心". Empty for resources made by code, and for copies
	// unless they were made with `keep_path`.
	Id path() const { return _path; }
	void set_path(Id path) { _path = path; }
	// The last part of the path.
	std::string_view name() const;

	// Reads the fields from an entry of data/ or from a definition inside one. Subclasses with their own data format,
	// such as scenes, override this.
	virtual bool read(const Value& definition, FieldReader& reader);
	// Called after all fields have been set, by loading or by copying. Resources that this one refers to get the call
	// first.
	virtual void loaded() {}

	FIELDS(Resource, Object)

private:
	template <class T> friend class Res;
	friend Res<Resource> copy_resource(const Resource& original, CopyDepth depth, bool keep_path);
	Id _path;
	int _holders = 0;
	bool _is_copy = false;
};

// A reference-counted handle to a resource. Two handles are equal if they refer to the same object. Access is
// read-only, except for private copies, which `edit()` can change.
template <class T> class Res {
public:
	using ResTarget = T;

	Res() = default;
	Res(std::nullptr_t) {}
	explicit Res(T* target) : _target(target), _held(target) { hold(); }
	Res(const Res& other) : _target(other._target), _held(other._held) { hold(); }
	Res(Res&& other) noexcept
	    : _target(std::exchange(other._target, nullptr)), _held(std::exchange(other._held, nullptr)) {}
	template <class U>
	requires(!std::same_as<T, U> && std::convertible_to<U*, T*>) Res(const Res<U>& other)
	    : _target(other._target), _held(other._held) {
		hold();
	}
	Res& operator=(Res other) noexcept {
		std::swap(_target, other._target);
		std::swap(_held, other._held);
		return *this;
	}
	~Res() {
		if (_held && --_held->_holders == 0) delete _held;
	}

	const T* get() const { return _target; }
	const T* operator->() const { return _target; }
	const T& operator*() const { return *_target; }
	explicit operator bool() const { return _target; }
	// Gives write access. Only for private copies and resources made by code.
	T& edit() const {
		assert(_target && (_held->path().empty() || _held->_is_copy));
		return *_target;
	}
	// The same object cast to U, or null if the object is not a U.
	template <class U> Res<U> as() const { return Res<U>(dynamic_cast<U*>(_target)); }

	friend bool operator==(const Res& a, const Res& b) { return a._held == b._held; }
	friend bool operator==(const Res& a, const Resource* b) { return a._held == b; }
	friend bool operator==(const Res& a, std::nullptr_t) { return !a._held; }

private:
	template <class U> friend class Res;
	void hold() {
		if (_held) _held->_holders++;
	}
	T* _target = nullptr;
	Resource* _held = nullptr;
};

template <class T> struct std::hash<Res<T>> {
	std::size_t operator()(const Res<T>& res) const { return std::hash<const void*>()(res.get()); }
};

template <class T, class... Arguments> Res<T> make_resource(Arguments&&... arguments) {
	return Res<T>(new T(std::forward<Arguments>(arguments)...));
}

// Makes a private copy. A deep copy also copies the resources in its fields that have no path; resources with a path
// stay shared.
Res<Resource> copy_resource(const Resource& original, CopyDepth depth = CopyDepth::Shallow, bool keep_path = false);
template <class T>
Res<T> copy_of(const Res<T>& original, CopyDepth depth = CopyDepth::Shallow, bool keep_path = false) {
	return original ? copy_resource(*original, depth, keep_path).template as<T>() : Res<T>();
}
