#pragma once
#include "engine/physics/body.h"

// A contact of a moving body: the other body, and the direction that leads away from it.
struct Contact {
	Ref<Body> who;
	Vec2 normal;
};

// A body that moves only when slide() or move_until_contact() is called, and then never passes through other bodies:
// fighters, coins, thrown things. A body that stands on a floor stays on it, on slopes too and even without gravity,
// until it moves up or the floor ends.
class MovingBody : public Body {
public:
	Vec2 velocity; // px/s

	// Moves the body by its velocity for one fixed step. First pushes it out of everything that it overlaps, then
	// slides along the obstacles that it meets. The velocity loses the part that an obstacle has stopped. If there is
	// no free room in a crowd, overlapping bodies may pass each other.
	void slide();
	// Moves by `motion` up to the first obstacle and returns this contact, or nothing if the way was free. Ignores
	// `velocity`.
	std::optional<Contact> move_until_contact(Vec2 motion);

	// The bodies met in the last slide(), in the order of meeting.
	std::span<const Contact> contacts() const { return _contacts; }
	bool on_floor() const { return _on_floor; }
	bool on_wall() const { return _on_wall; }

	// A surface is a floor if the y of its normal is at most −floor_normal (up), and a ceiling if it is at least
	// floor_normal (down). All other surfaces are walls.
	static constexpr double floor_normal = 0.7;

	FIELDS(MovingBody, Body, velocity)

private:
	// Called at a contact. Removes the part that the contact stops, both from `velocity` and from `motion`, which is
	// the rest of the way.
	void slide_along(Vec2 normal, bool grounded, Vec2& motion);
	void move_by(Vec2 way);

	std::vector<Contact> _contacts;
	bool _on_floor = false, _on_wall = false;
};
