#pragma once
#include "engine/physics/collider.h"

// What moving bodies cannot pass. Two bodies pass each other if either of them says so.
class Body : public Collider {
public:
	void add_exception(Body& other);
	void remove_exception(Body& other);
	// Its own ones, without those that others hold with it, in the order of their object ids.
	const std::vector<Ref<Body>>& exceptions() const { return _exceptions; }
	bool excepts(const Body& other) const {
		return std::ranges::binary_search(_exceptions, other.object_id(), {}, &Ref<Body>::object_id);
	}
	bool passes(const Body& other) const { return excepts(other) || other.excepts(*this); }
	// Is it part of the world, which never gives way?
	virtual bool stands_firm() const { return false; }

	FIELDS(Body, Collider)

private:
	bool is_area() const final { return false; }
	std::vector<Ref<Body>> _exceptions;
};

// Ground and walls: stands where it is put, and may be put elsewhere at any time.
class StaticBody : public Body {
public:
	bool stands_firm() const override { return true; }

	FIELDS(StaticBody, Body)
};
