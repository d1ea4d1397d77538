#pragma once
#include "engine/physics/moving_body.h"

// The obstacles of one moving body during a motion. The body is treated as a point that starts at [0, 0], and each
// obstacle is enlarged by the body's size instead (see Obstacle).
class Barriers {
public:
	// The distance in px that a body keeps from obstacles, so that rounding errors neither block the body nor let it
	// sink in.
	static constexpr double gap = 0.05;

	struct Hit {
		Body* who;
		double fraction;
		Vec2 normal;
	};

	// Collects the obstacles for a planned motion `way`, and moves the body out of everything that it overlaps.
	// Obstacles up to `stray` px beside the way are included.
	void begin(MovingBody& body, Vec2 way, double stray);
	// Returns the first obstacle that stops a motion from the current place. Obstacles that the body only grazes, or
	// moves away from, are ignored.
	std::optional<Hit> first(Vec2 motion) const;
	// Moves the body up to the first obstacle that stops it, and returns this obstacle.
	std::optional<Hit> go(Vec2 motion);
	void move(Vec2 way) { _at += way; } // whatever is in the way
	Vec2 moved() const { return _at; }

private:
	struct Barrier {
		Barrier(const Hull& mine, const Hull& theirs, Vec2 offset, Body* who)
		    : obstacle(mine, theirs, offset), who(who) {}
		Obstacle obstacle;
		Body* who;
	};
	void gather(MovingBody& body, Vec2 way, double stray);
	bool leave_overlaps();
	void pass_through_crowd(MovingBody& body, Vec2 way, double stray);

	std::vector<Barrier> _barriers;
	std::vector<Collider*> _found;
	Vec2 _at;
};
