#include "engine/physics/geometry.h"

// For rays, each edge is longer by this length (px). Otherwise a ray could slip through between two shapes that touch.
static constexpr double seam = 1e-6;

Rect Outline::bounds() const {
	switch (kind) {
	case ShapeKind::Rectangle: return {size * -0.5, size};
	case ShapeKind::Circle: return {{-radius, -radius}, {2 * radius, 2 * radius}};
	case ShapeKind::Capsule: {
		double h = std::max(height, 2 * radius);
		return {{-radius, -h / 2}, {2 * radius, h}};
	}
	case ShapeKind::Polygon: break;
	}
	return Rect::around(points);
}

// --- Hull

Hull::Hull(const Outline& outline, const Transform& place) {
	if (outline.kind == ShapeKind::Circle || outline.kind == ShapeKind::Capsule) {
		add_round(outline, place);
	} else if (outline.kind == ShapeKind::Rectangle) {
		Vec2 h = outline.size * 0.5;
		Vec2 points[] = {place * -h, place * Vec2{h.x, -h.y}, place * h, place * Vec2{-h.x, h.y}};
		set_corners(points);
		upright = count == 4 && place.x.y == 0 && place.y.x == 0;
	} else {
		Vec2 points[Outline::most_points];
		std::size_t used = std::min(outline.points.size(), Outline::most_points);
		for (std::size_t i = 0; i < used; i++) points[i] = place * outline.points[i];
		set_corners({points, used});
	}
	if (count > 0) bounds = Rect::around({corners, std::size_t(count)}).grown(radius);
}

// A circle in a stretched transform is an ellipse. It is approximated by an octagon with rounded corners, which touches
// the ellipse at eight points. The radius of the corners is that of the ellipse's sharpest curve. A capsule gets five
// such corners at each end.
void Hull::add_round(const Outline& outline, const Transform& place) {
	double half_line = outline.kind == ShapeKind::Capsule ? std::max(0.0, outline.height / 2 - outline.radius) : 0;
	Vec2 a = place.x, b = place.y;
	double sum = a.length_squared() + b.length_squared(), area = std::abs(place.determinant());
	double spread = std::sqrt(std::max(0.0, sum * sum / 4 - area * area));
	double longest = std::sqrt(sum / 2 + spread), shortest = longest > 0 ? area / longest : 0;
	if (longest - shortest <= 1e-9 * longest) {
		radius = outline.radius * longest;
		Vec2 ends[] = {place * Vec2{0, -half_line}, place * Vec2{0, half_line}};
		set_corners({ends, half_line > 0 ? 2u : 1u});
		return;
	}
	radius = longest > 0 ? outline.radius * shortest * shortest / longest : 0;
	Vec2 points[most_corners];
	for (int i = 0; i < most_corners; i++) {
		bool lower = i < most_corners / 2;
		Vec2 direction = Vec2{1, 0}.rotated((lower ? i : i - 1) * std::numbers::pi / 4);
		// The tangent of the stretched circle at this point, and from it the direction outward.
		Vec2 tangent = place.basis({-direction.y, direction.x});
		Vec2 outward = Vec2{tangent.y, -tangent.x}.normalized() * (place.determinant() < 0 ? -1 : 1);
		Vec2 local = direction * outline.radius + Vec2{0, lower ? half_line : -half_line};
		points[i] = place * local - outward * radius;
	}
	set_corners(points);
}

// Sets the corners to the convex hull of the points. The points may be in any order.
void Hull::set_corners(std::span<Vec2> points) {
	if (points.empty()) return;
	std::ranges::sort(points, [](Vec2 a, Vec2 b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
	Vec2 chain[2 * most_corners + 1];
	int used = 0;
	auto add = [&](Vec2 point, int fixed) {
		while (used > fixed && (chain[used - 1] - chain[used - 2]).cross(point - chain[used - 1]) <= 0) used--;
		chain[used++] = point;
	};
	for (Vec2 point : points) add(point, 1);
	int turn = used;
	for (auto point = points.rbegin() + 1; point != points.rend(); ++point) add(*point, turn);
	lowest = turn - 1;
	count = std::max(1, used - 1);
	if (chain[0] == chain[1] && count == 2) count = 1, lowest = 0;
	for (int i = 0; i < count; i++) {
		corners[i] = chain[i];
		Vec2 edge = chain[i + 1] - chain[i];
		normals[i] = Vec2{edge.y, -edge.x}.normalized();
	}
}

// --- Obstacle

Obstacle::Obstacle(const Hull& mover, const Hull& other, Vec2 offset) : _radius(mover.radius + other.radius) {
	if (mover.upright && other.upright) {
		Vec2 low = offset + other.bounds.position - mover.bounds.end(),
		     high = offset + other.bounds.end() - mover.bounds.position;
		_count = 4;
		_corners[0] = low, _corners[1] = {high.x, low.y}, _corners[2] = high, _corners[3] = {low.x, high.y};
		_normals[0] = {0, -1}, _normals[1] = {1, 0}, _normals[2] = {0, 1}, _normals[3] = {-1, 0};
		return;
	}
	// Minkowski sum: merge the edges of `other` with the reversed edges of `mover`, sorted by direction.
	int edges_a = mover.count > 1 ? mover.count : 0, edges_b = other.count > 1 ? other.count : 0;
	int a = 0, b = 0;
	auto corner_a = [&](int i) { return -mover.corners[(mover.lowest + i) % mover.count]; };
	auto normal_a = [&](int i) { return -mover.normals[(mover.lowest + i) % mover.count]; };
	do {
		_corners[_count] = offset + corner_a(a) + other.corners[b % other.count];
		double turn = a == edges_a ? 1 : b == edges_b ? -1 : other.normals[b].cross(normal_a(a));
		// Treat nearly parallel edges as one. Otherwise rounding could swap the two sides of a capsule.
		if (std::abs(turn) < 1e-9) turn = 0;
		_normals[_count++] = turn >= 0 && b < edges_b ? other.normals[b] : a < edges_a ? normal_a(a) : Vec2{};
		if (turn >= 0 && b < edges_b) b++;
		if (turn <= 0 && a < edges_a) a++;
	} while (a < edges_a || b < edges_b);
}

bool Obstacle::beside_edge(int edge, Vec2 point) const {
	Vec2 normal = _normals[edge], along{-normal.y, normal.x}, begin = _corners[edge],
	     end = _corners[(edge + 1) % _count];
	double place = along.dot(point - begin);
	return place >= -seam && place <= along.dot(end - begin) + seam;
}

Obstacle::Nearest Obstacle::nearest(Vec2 point) const {
	double furthest = -std::numeric_limits<double>::infinity();
	int edge = -1;
	for (int i = 0; _count > 1 && i < _count; i++) {
		double distance = _normals[i].dot(point - _corners[i]);
		if (distance > furthest) furthest = distance, edge = i;
	}
	if (edge >= 0 && ((furthest <= 0 && _count > 2) || beside_edge(edge, point)))
		return {furthest - _radius, _normals[edge]};
	Vec2 way = point - _corners[0];
	for (int i = 0; i < _count; i++) {
		Vec2 begin = _corners[i], line = _corners[(i + 1) % _count] - begin;
		double length = line.length_squared(),
		       k = length > 0 ? std::clamp((point - begin).dot(line) / length, 0.0, 1.0) : 0;
		if (Vec2 other = point - begin - line * k; other.length_squared() < way.length_squared()) way = other;
	}
	double distance = way.length();
	return {distance - _radius, distance > 0 ? way / distance : Vec2{0, -1}};
}

std::optional<Touch> Obstacle::cast(Vec2 from, Vec2 motion, double gap) const {
	double reach = _radius + gap, enter = -std::numeric_limits<double>::infinity(), leave = 1;
	for (int i = 0; _count > 1 && i < _count; i++) {
		double distance = _normals[i].dot(from - _corners[i]) - reach, speed = _normals[i].dot(motion);
		if (distance > 0 && speed >= 0) return {};
		if (speed > 0)
			leave = std::min(leave, -distance / speed);
		else if (speed < 0)
			enter = std::max(enter, -distance / speed);
	}
	if (enter > leave) return {};
	if (enter < 0) {
		if (auto near = nearest(from); near.distance <= gap) return Touch{0, near.normal};
	} else {
		Vec2 at = from + motion * enter;
		for (int i = 0; i < _count; i++)
			if (_normals[i].dot(at - _corners[i]) > reach - seam && beside_edge(i, at))
				return Touch{enter, _normals[i]};
	}
	return cast_at_corners(from, motion, reach);
}

std::optional<Touch> Obstacle::cast_at_corners(Vec2 from, Vec2 motion, double reach) const {
	std::optional<Touch> first;
	double a = motion.length_squared();
	if (a == 0 || reach == 0) return first;
	for (int i = 0; i < _count; i++) {
		Vec2 way = from - _corners[i];
		double b = way.dot(motion), inside_root = b * b - a * (way.length_squared() - reach * reach);
		if (b >= 0 || inside_root < 0) continue;
		double fraction = (-b - std::sqrt(inside_root)) / a;
		if (fraction < 0 || fraction > (first ? first->fraction : 1)) continue;
		first = Touch{fraction, (way + motion * fraction) / reach};
	}
	return first;
}

bool overlap(const Hull& a, const Hull& b, Vec2 from_a_to_b) {
	if (a.count == 0 || b.count == 0) return false;
	Rect other{b.bounds.position + from_a_to_b, b.bounds.size};
	if (!a.bounds.intersects(other)) return false;
	return (a.upright && b.upright) || Obstacle(a, b, from_a_to_b).nearest({}).distance < 0;
}

std::optional<Touch> ray_against(const Hull& hull, Vec2 offset, Vec2 way) {
	static const Hull point(Outline::polygon({Vec2{}}), {});
	if (hull.count == 0) return {};
	return Obstacle(point, hull, offset).cast({}, way);
}

std::optional<Touch> ray_against(const Outline& outline, const Transform& place, Vec2 from, Vec2 to) {
	return ray_against(Hull(outline, {place.x, place.y, {}}), place.origin - from, to - from);
}
