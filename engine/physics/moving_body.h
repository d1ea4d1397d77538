#pragma once
#include "engine/physics/body.h"

// Somebody or something that a moving body has met, and the direction away from it.
struct Contact {
	Ref<Body> who;
	Vec2 normal;
};

// A body that moves when it is told to, and then never passes through others: fighters, coins, things thrown about.
// Once it stands on a floor it stays on it until it rises or the floor ends, with or without gravity, on slopes too.
class MovingBody : public Body {
public:
	Vec2 velocity; // px/s

	// Leaves what it overlaps, then moves by its velocity for one fixed step and slides along what it meets. The
	// velocity loses what was stopped. In a crowd without room to leave, those who overlap pass each other.
	void slide();
	// Moves until something stands in the way and answers that. The velocity plays no part.
	std::optional<Contact> move_until_contact(Vec2 motion);

	// Of the last slide, in the order in which they were met.
	std::span<const Contact> contacts() const { return _contacts; }
	bool on_floor() const { return _on_floor; }
	bool on_wall() const { return _on_wall; }

	// How steep a normal must be to belong to a floor (upward) or a ceiling (downward); the rest are walls.
	static constexpr double floor_normal = 0.7;

	FIELDS(MovingBody, Body, velocity)

private:
	// Takes from the velocity, and from the motion still to be made, what a contact stops.
	void slide_along(Vec2 normal, bool grounded, Vec2& motion);
	void move_by(Vec2 way);

	std::vector<Contact> _contacts;
	bool _on_floor = false, _on_wall = false;
};
