#pragma once
#include "engine/core/fields.h"

// The geometry of bodies, areas, rays and queries. Places are relative to the moving body or to the start of the query,
// so results are equally exact near the world's origin and far from it.

enum class ShapeKind : std::uint8_t { Rectangle, Circle, Capsule, Polygon };
ENUM_NAMES(ShapeKind, Rectangle, Circle, Capsule, Polygon)

// A convex outline around its own origin.
struct Outline {
	static constexpr std::size_t most_points = 8;

	ShapeKind kind = ShapeKind::Rectangle;
	Vec2 size{20, 20};        // for rectangles
	double radius = 10;       // for circles and capsules
	double height = 30;       // for capsules, which are upright: the whole height, including the round ends
	std::vector<Vec2> points; // for polygons: at most eight corners, in any order

	static Outline rectangle(Vec2 size) { return {.kind = ShapeKind::Rectangle, .size = size}; }
	static Outline circle(double radius) { return {.kind = ShapeKind::Circle, .radius = radius}; }
	static Outline capsule(double radius, double height) {
		return {.kind = ShapeKind::Capsule, .radius = radius, .height = height};
	}
	static Outline polygon(std::vector<Vec2> points) {
		return {.kind = ShapeKind::Polygon, .points = std::move(points)};
	}

	Rect bounds() const;
	bool operator==(const Outline&) const = default;
};

// The point where a motion meets an outline: `fraction` of the way, from 0 to 1, and the direction that leads out of
// the outline there.
struct Touch {
	double fraction = 0;
	Vec2 normal;
};

// An outline placed in the world: a convex polygon whose corners are rounded by `radius`. Corners are in order,
// clockwise on the screen, the topmost first. A circle has one corner and a capsule two; if stretched, they have more.
struct Hull {
	static constexpr int most_corners = 10;

	Hull() = default;
	Hull(const Outline& outline, const Transform& place);

	int count = 0;
	int lowest = 0;       // index of the lowest corner
	bool upright = false; // a rectangle that is not rotated
	double radius = 0;
	Rect bounds;
	Vec2 corners[most_corners], normals[most_corners]; // normals[i] belongs to the edge that begins at corner i

private:
	void add_round(const Outline& outline, const Transform& place);
	void set_corners(std::span<Vec2> points);
};

// All places of a moving hull at which it would overlap another hull: the shape of `other`, enlarged by that of
// `mover`. So for push-outs, casts and overlap tests, the mover can be treated as a point.
class Obstacle {
public:
	// `offset` leads from the mover's origin to the other's.
	Obstacle(const Hull& mover, const Hull& other, Vec2 offset);

	struct Nearest {
		double distance; // distance to the edge; negative if the point is inside
		Vec2 normal;
	};
	Nearest nearest(Vec2 point) const;
	// Where a moving point first comes within `gap` of the obstacle. A point that starts nearer touches at fraction 0.
	std::optional<Touch> cast(Vec2 from, Vec2 motion, double gap = 0) const;

private:
	bool beside_edge(int edge, Vec2 point) const;
	std::optional<Touch> cast_at_corners(Vec2 from, Vec2 motion, double reach) const;

	int _count = 0;
	double _radius = 0;
	std::array<Vec2, 2 * Hull::most_corners> _corners, _normals;
};

bool overlap(const Hull& a, const Hull& b, Vec2 from_a_to_b);
// Where a ray first meets a hull. `offset` leads from the ray's start to the hull's origin. A ray that starts inside
// touches at fraction 0.
std::optional<Touch> ray_against(const Hull& hull, Vec2 offset, Vec2 way);
// Where a ray first meets an outline. `place` puts the outline into the world; `from` and `to` are world coordinates.
std::optional<Touch> ray_against(const Outline& outline, const Transform& place, Vec2 from, Vec2 to);
