#pragma once
#include "engine/physics/body.h"

// A body that a moving body has met, and the direction away from it.
struct Contact {
	Ref<Body> who;
	Vec2 normal;
};

// A body that moves only when slide() or move_until_contact() is called, and then never passes through others:
// fighters, coins, things thrown about. Once it stands on a floor it stays on it until it rises or the floor ends, with
// or without gravity, on slopes too.
class MovingBody : public Body {
public:
	Vec2 velocity; // px/s

	// Moves out of everything that it overlaps, then moves by its velocity for one fixed step and slides along what it
	// meets. The velocity loses the part that was stopped. In a crowd without room, bodies that overlap pass each
	// other.
	void slide();
	// Moves by `motion` until something stands in the way, and answers that; nothing if the way was free. Ignores
	// `velocity`.
	std::optional<Contact> move_until_contact(Vec2 motion);

	// The bodies met in the last slide(), in order.
	std::span<const Contact> contacts() const { return _contacts; }
	bool on_floor() const { return _on_floor; }
	bool on_wall() const { return _on_wall; }

	// How far up a normal must point (−y) to belong to a floor, or down (+y) to belong to a ceiling. All others belong
	// to walls.
	static constexpr double floor_normal = 0.7;

	FIELDS(MovingBody, Body, velocity)

private:
	// Takes from the velocity, and from the motion still to be made, what a contact stops.
	void slide_along(Vec2 normal, bool grounded, Vec2& motion);
	void move_by(Vec2 way);

	std::vector<Contact> _contacts;
	bool _on_floor = false, _on_wall = false;
};
