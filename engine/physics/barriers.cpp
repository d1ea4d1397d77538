#include "engine/physics/barriers.h"
#include "engine/physics/physics.h"

// If less than this share of a motion leads into a surface, the body moves almost along the surface and is not stopped.
// So bodies do not catch on the seams of a floor that is made of pieces.
static constexpr double grazing = 1e-3;
static constexpr int most_pushes = 8, most_rounds = 4;
// The longest way in px by which a body is pushed out in one motion. A longer push would look like a jump across other
// bodies.
static constexpr double furthest_push = 80;

void Barriers::begin(MovingBody& body, Vec2 way, double stray) {
	_at = {};
	gather(body, way, stray);
	// After a push, the body may overlap an obstacle that was too far away before, so gather the obstacles again.
	for (int i = 0; leave_overlaps(); i++) {
		if (i == most_rounds || _at.length() > furthest_push) return pass_through_crowd(body, way, stray);
		gather(body, way, stray);
	}
}

void Barriers::gather(MovingBody& body, Vec2 way, double stray) {
	_barriers.clear();
	_found.clear();
	Physics& physics = *body._physics;
	physics.renew(physics._bodies);
	Rect box{body._box.position + _at, body._box.size};
	physics.find(physics._bodies, box.merged({box.position + way, box.size}).grown(stray + 2 * gap), body._mask,
	             _found);
	for (Collider* collider : _found) {
		auto who = static_cast<Body*>(collider);
		if (who == &body || body.passes(*who)) continue;
		Vec2 offset = who->_origin - body._origin;
		body.each_hull([&](const Hull& mine) {
			who->each_hull([&](const Hull& theirs) { _barriers.emplace_back(mine, theirs, offset, who); });
		});
	}
}

// Moves the body out of all overlaps, the deepest first, each by the shortest way. After half of the pushes, only
// ground and walls still push the body, so that other bodies cannot press it into the ground. Returns whether the body
// has moved.
bool Barriers::leave_overlaps() {
	for (int i = 0; i < most_pushes; i++) {
		Obstacle::Nearest deepest{gap / 2, {}};
		for (auto& barrier : _barriers) {
			if (i >= most_pushes / 2 && !barrier.who->stands_firm()) continue;
			auto nearest = barrier.obstacle.nearest(_at);
			if (nearest.distance < deepest.distance) deepest = nearest;
		}
		if (deepest.distance == gap / 2) return i > 0;
		_at += deepest.normal * (gap - deepest.distance);
	}
	return true;
}

// Lets a body pass through the other bodies that it overlaps. Used when there is no free room nearby: otherwise the
// bodies would block each other for ever. Ground and walls still push the body out.
void Barriers::pass_through_crowd(MovingBody& body, Vec2 way, double stray) {
	_at = {};
	gather(body, way, stray);
	std::erase_if(_barriers, [](auto& barrier) {
		return !barrier.who->stands_firm() && barrier.obstacle.nearest({}).distance < gap / 2;
	});
	leave_overlaps();
}

std::optional<Barriers::Hit> Barriers::first(Vec2 motion) const {
	std::optional<Hit> first;
	double least = grazing * motion.length();
	for (auto& barrier : _barriers) {
		auto touch = barrier.obstacle.cast(_at, motion, gap);
		if (!touch || (first && touch->fraction >= first->fraction) || -touch->normal.dot(motion) <= least) continue;
		first = Hit{barrier.who, touch->fraction, touch->normal};
	}
	return first;
}

std::optional<Barriers::Hit> Barriers::go(Vec2 motion) {
	auto hit = first(motion);
	_at += motion * (hit ? hit->fraction : 1);
	return hit;
}
