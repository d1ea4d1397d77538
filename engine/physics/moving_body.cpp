#include "engine/physics/moving_body.h"
#include "engine/physics/barriers.h"
#include "engine/physics/physics.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(MovingBody)

static constexpr int most_contacts = 6;
// A body that stood on a floor searches for the floor below itself, so that it follows a floor that slopes down. It
// searches `floor_reach` px deep, plus `steepest_floor` px for each px that the body moves sideways.
static constexpr double floor_reach = 1, steepest_floor = 1.03;

static bool is_floor(Vec2 normal) { return normal.y <= -MovingBody::floor_normal; }
static bool is_ceiling(Vec2 normal) { return normal.y >= MovingBody::floor_normal; }

void MovingBody::slide() {
	if (!_physics || !runs()) return;
	Vec2 motion = velocity * Tree::fixed_step;
	bool stays_down = _on_floor && velocity.y >= 0, stood = _on_floor;
	double down = stays_down ? floor_reach + std::abs(motion.x) * steepest_floor : 0;
	_contacts.clear();
	_on_floor = _on_wall = false;

	Barriers& barriers = *_physics->_barriers;
	// Gather the obstacles in all directions, since slopes and walls may deflect the motion.
	barriers.begin(*this, {}, motion.length() * steepest_floor + down);
	for (int i = 0; i < most_contacts && motion != Vec2{}; i++) {
		auto hit = barriers.go(motion);
		if (!hit) break;
		motion = motion * (1 - hit->fraction);
		_contacts.push_back({*hit->who, hit->normal});
		slide_along(hit->normal, stood || _on_floor, motion);
	}
	if (stays_down) {
		auto floor = barriers.first({0, down});
		if (floor && is_floor(floor->normal)) {
			barriers.move({0, down * floor->fraction});
			_on_floor = true;
			velocity.y = 0;
		}
	}
	_physics->_contacts += int(_contacts.size());
	move_by(barriers.moved());
}

void MovingBody::slide_along(Vec2 normal, bool grounded, Vec2& motion) {
	if (is_floor(normal)) {
		// On a slope, keep the sideways speed and follow the floor up or down. Remove the falling speed, so that the
		// body does not slide down the slope.
		_on_floor = true;
		velocity.y = std::min(velocity.y, 0.0);
		motion.y = -motion.x * normal.x / normal.y;
	} else if (!is_ceiling(normal) && grounded) {
		// Stop a body that stands on the floor, so that it does not climb a slanted wall or the round shoulder of
		// another body.
		_on_wall = true;
		velocity.x = motion.x = 0;
	} else {
		_on_wall = _on_wall || !is_ceiling(normal);
		velocity = velocity - normal * std::min(0.0, velocity.dot(normal));
		motion = motion - normal * std::min(0.0, motion.dot(normal));
	}
}

std::optional<Contact> MovingBody::move_until_contact(Vec2 motion) {
	if (!_physics || !runs()) return {};
	Barriers& barriers = *_physics->_barriers;
	barriers.begin(*this, motion, 0);
	auto hit = barriers.go(motion);
	move_by(barriers.moved());
	if (!hit) return {};
	return Contact{*hit->who, hit->normal};
}

void MovingBody::move_by(Vec2 way) {
	// Ignore rounding errors: the body has not really moved.
	if (way.length_squared() < 1e-12) return;
	_physics->_moving++;
	set_world_position(_origin + way);
}
