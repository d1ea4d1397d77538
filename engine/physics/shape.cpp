#include "engine/physics/shape.h"
#include "engine/physics/collider.h"
#include "engine/system/log.h"

DEFINE_FIELDS(Shape, field_property<&Shape::enabled, &Shape::set_enabled>("enabled"),
              field_property<&Shape::kind, &Shape::set_kind>("kind"),
              field_property<&Shape::size, &Shape::set_size>("size"),
              field_property<&Shape::radius, &Shape::set_radius>("radius"),
              field_property<&Shape::height, &Shape::set_height>("height"),
              field_property<&Shape::points, &Shape::set_points>("points"),
              field_operation<&Shape::set_enabled>("set_enabled"))

// Ignore moves shorter than this (px): far from the origin, rounding errors of world coordinates are of this size.
static constexpr double same_place = 1e-7;

void Shape::engine_enter() {
	_collider = dynamic_cast<Collider*>(parent());
	if (!_collider) return;
	_collider->_shapes.push_back(this);
	changed();
}

void Shape::engine_exit() {
	if (!_collider) return;
	std::erase(_collider->_shapes, this);
	_collider->changed();
	_collider = nullptr;
}

void Shape::world_moved() {
	if (_collider) _collider->changed();
}

void Shape::changed() {
	_hull_stale = true;
	if (_collider) _collider->changed();
}

void Shape::set_enabled(bool on) {
	if (on == _enabled) return;
	_enabled = on;
	if (_collider) _collider->changed();
}

void Shape::set_enabled_later(bool on) {
	defer([this, on] { set_enabled(on); });
}

void Shape::set_outline(Outline outline) {
	if (outline == _outline) return;
	_outline = std::move(outline);
	changed();
}

void Shape::set_kind(ShapeKind kind) { _outline.kind = kind, changed(); }
void Shape::set_size(Vec2 size) { _outline.size = size, changed(); }
void Shape::set_radius(double radius) { _outline.radius = radius, changed(); }
void Shape::set_height(double height) { _outline.height = height, changed(); }

void Shape::set_points(std::vector<Vec2> points) {
	if (points.size() > Outline::most_points)
		log_error("[Shape] %s has %d corners, of which only the first %d count", path().c_str(), int(points.size()),
		          int(Outline::most_points));
	_outline.points = std::move(points);
	changed();
}

void Shape::renew_hull(Vec2 origin) {
	Transform place = world_transform();
	place.origin -= origin;
	auto near = [](Vec2 a, Vec2 b) { return std::abs(a.x - b.x) <= same_place && std::abs(a.y - b.y) <= same_place; };
	if (!_hull_stale && place.x == _hull_place.x && place.y == _hull_place.y && near(place.origin, _hull_place.origin))
		return;
	_hull = Hull(_outline, place);
	_hull_place = place;
	_hull_stale = false;
}
