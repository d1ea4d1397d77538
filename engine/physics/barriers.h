#pragma once
#include "engine/physics/moving_body.h"

// What stands in the way of one moving body while it moves. The body is a point here, at first at 0, and everything
// else has grown by the body's size: see Obstacle.
class Barriers {
public:
	// How far a body stays away from what it meets: then rounding can neither hold it back nor let it sink in.
	static constexpr double gap = 0.05;

	struct Hit {
		Body* who;
		double fraction;
		Vec2 normal;
	};

	// Begins with a body at its present place, which first leaves whatever it overlaps. It will go along a way, and may
	// stray from it by some distance.
	void begin(MovingBody& body, Vec2 way, double stray);
	// The first thing that stands against a motion from here. What the body touches in passing or is leaving does not.
	std::optional<Hit> first(Vec2 motion) const;
	// Moves up to the first thing met.
	std::optional<Hit> go(Vec2 motion);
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
