#pragma once
#include "engine/physics/collider.h"

// A solid thing that moving bodies cannot pass through. Two bodies ignore each other if one of them has the other as an
// exception.
class Body : public Collider {
public:
	void add_exception(Body& other);
	void remove_exception(Body& other);
	// The bodies that were passed to add_exception() of this body, sorted by object id.
	const std::vector<Ref<Body>>& exceptions() const { return _exceptions; }
	bool excepts(const Body& other) const {
		return std::ranges::binary_search(_exceptions, other.object_id(), {}, &Ref<Body>::object_id);
	}
	bool passes(const Body& other) const { return excepts(other) || other.excepts(*this); }
	// Whether this body belongs to the world (ground and walls). Such a body always pushes others out, even in a crowd.
	virtual bool stands_firm() const { return false; }

	FIELDS(Body, Collider)

private:
	bool is_area() const final { return false; }
	std::vector<Ref<Body>> _exceptions;
};

// Ground and walls. Nothing pushes a static body, but code and animations may move it at any time.
class StaticBody : public Body {
public:
	bool stands_firm() const override { return true; }

	FIELDS(StaticBody, Body)
};
