#pragma once
#include "engine/physics/geometry.h"
#include "engine/tree/canvas_node.h"

class Collider;

// A shape of a body or an area, as a child node of it. When its place, size or `enabled` changes, also by an animation,
// queries use the new values immediately.
class Shape : public Node2D {
public:
	Shape() { _tells_moves = true; }

	bool enabled() const { return _enabled; }
	void set_enabled(bool on);
	// Like set_enabled(), but takes effect at the end of the step or frame.
	void set_enabled_later(bool on);

	const Outline& outline() const { return _outline; }
	void set_outline(Outline outline);
	ShapeKind kind() const { return _outline.kind; }
	void set_kind(ShapeKind kind);
	Vec2 size() const { return _outline.size; } // for rectangles
	void set_size(Vec2 size);
	double radius() const { return _outline.radius; } // for circles and capsules
	void set_radius(double radius);
	double height() const { return _outline.height; } // for capsules: the whole height, including the round ends
	void set_height(double height);
	std::vector<Vec2> points() const { return _outline.points; } // for convex polygons: at most eight corners
	void set_points(std::vector<Vec2> points);
	// The box around the outline, in the shape's coordinates.
	Rect bounds() const { return _outline.bounds(); }
	Rect world_bounds() const { return world_transform().bounds(bounds()); }

	FIELDS(Shape, Node2D)

protected:
	void engine_enter() override;
	void engine_exit() override;
	void world_moved() final;

private:
	friend class Collider;
	void changed();
	// Updates `_hull`: the outline with the shape's world transform, relative to the collider's origin.
	void renew_hull(Vec2 origin);

	Outline _outline;
	Hull _hull;
	Transform _hull_place;
	Collider* _collider = nullptr;
	bool _enabled = true, _hull_stale = true;
};
