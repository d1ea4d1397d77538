#pragma once
#include "engine/physics/collider.h"

// A thing that moving bodies cannot pass. Two bodies do pass each other if either has the other as an exception.
class Body : public Collider {
public:
	void add_exception(Body& other);
	void remove_exception(Body& other);
	// Exceptions added to this body, sorted by object id. Those that others have added for it are not included.
	const std::vector<Ref<Body>>& exceptions() const { return _exceptions; }
	bool excepts(const Body& other) const {
		return std::ranges::binary_search(_exceptions, other.object_id(), {}, &Ref<Body>::object_id);
	}
	bool passes(const Body& other) const { return excepts(other) || other.excepts(*this); }
	// Whether it belongs to the world (ground and walls), which never gives way.
	virtual bool stands_firm() const { return false; }

	FIELDS(Body, Collider)

private:
	bool is_area() const final { return false; }
	std::vector<Ref<Body>> _exceptions;
};

// Ground and walls. It stays where it is put, and may be moved at any time.
class StaticBody : public Body {
public:
	bool stands_firm() const override { return true; }

	FIELDS(StaticBody, Body)
};
