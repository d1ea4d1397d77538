#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Collider, field_property<&Collider::layer, &Collider::set_layer>("layer"),
              field_property<&Collider::mask, &Collider::set_mask>("mask"))

void Collider::engine_enter() {
	_physics = &tree()->physics();
	_physics->add(*this);
	changed();
}

void Collider::engine_exit() {
	if (auto physics = std::exchange(_physics, nullptr)) physics->remove(*this);
}

void Collider::changed() {
	if (_stale || !_physics) return;
	_stale = true;
	_physics->note_change(*this);
}

void Collider::set_layer(std::uint32_t bits) {
	if (bits == _layer) return;
	_layer = bits;
	changed();
}

void Collider::set_mask(std::uint32_t bits) {
	if (bits == _mask) return;
	_mask = bits;
	changed();
}

Rect Collider::world_bounds() {
	if (_stale) renew();
	return _box;
}

void Collider::renew() {
	_origin = world_transform().origin;
	for (Shape* shape : _shapes) shape->renew_hull(_origin);
	std::optional<Rect> box;
	each_hull([&](const Hull& hull) { box = box ? box->merged(hull.bounds) : hull.bounds; });
	_box = box.value_or(Rect());
	_box.position += _origin;
	_has_shape = box.has_value();
}

bool Collider::overlaps(const Collider& other) const {
	bool found = false;
	Vec2 way = other._origin - _origin;
	each_hull([&](const Hull& mine) {
		if (!found) other.each_hull([&](const Hull& theirs) { found = found || overlap(mine, theirs, way); });
	});
	return found;
}
