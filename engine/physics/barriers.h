#pragma once
#include "engine/physics/moving_body.h"

// The obstacles of one moving body during a motion. The body is a point here, which starts at [0, 0]; everything else
// has grown by the body's size: see Obstacle.
class Barriers {
public:
	// The distance that a body keeps from what it meets, in px. So rounding can neither hold it back nor let it sink
	// in.
	static constexpr double gap = 0.05;

	struct Hit {
		Body* who;
		double fraction;
		Vec2 normal;
	};

	// Begins with a body at its present place and moves it out of everything that it overlaps. `way` is the planned
	// motion, from which it may stray by `stray` px.
	void begin(MovingBody& body, Vec2 way, double stray);
	// The first thing that stops a motion from the present place. Things that the body only touches in passing, or
	// moves away from, do not stop it.
	std::optional<Hit> first(Vec2 motion) const;
	// Moves the body up to the first thing that stops it, and answers that.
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
