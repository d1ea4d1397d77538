#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class Canvas;
class Material;

// A node that can be drawn: has a transform, a tint and a depth (z). Nodes of the same z are drawn in tree order,
// children over their parents. A child below a plain Node gets transform and tint from the nearest canvas node above.
class CanvasNode : public Node {
public:
	CanvasNode() { _kind = Kind::Canvas; }

	// Draws the node, in its own coordinates. Called in each frame in which the node is visible, and must draw
	// everything again each time.
	virtual void draw(Canvas& canvas) {}
	// Draws over the node's children. Only called if `_draws_over` is set.
	virtual void draw_over(Canvas& canvas) {}
	// The area that draw() covers, in the node's coordinates. If the area lies outside of the view, draw() is not
	// called. If the result is empty, draw() is always called.
	virtual std::optional<Rect> drawn_area() const { return {}; }
	// A clipping area for all nodes below this one, in this node's coordinates. If the result is empty, they are not
	// clipped.
	virtual std::optional<Rect> children_clip() const { return {}; }

	// --- Place
	virtual Transform local_transform() const { return {}; }
	virtual void set_local_transform(const Transform& transform) {}
	// The local transform at which the node is drawn in this frame. Differs from local_transform() only for
	// interpolated nodes, which are drawn between their places in the last two fixed steps.
	virtual Transform drawn_transform() const { return local_transform(); }
	// The place in the world at which the node is drawn in this frame. Use it in frame callbacks for things that follow
	// the node, such as a camera or the health bar above a fighter.
	Vec2 drawn_position() const;
	// The transform to the world or, for nodes below a layer, to the layer's coordinates. Always up to date.
	const Transform& world_transform() const;
	void set_world_transform(const Transform& transform);
	Vec2 world_position() const { return world_transform().origin; }
	void set_world_position(Vec2 position);
	Vec2 to_world(Vec2 point) const { return world_transform() * point; }
	Vec2 to_local(Vec2 world) const { return world_transform().inverse() * world; }
	// Convert between the node's coordinates and design pixels of the view, with the current camera or layer.
	Vec2 to_screen(Vec2 point) const;
	Vec2 from_screen(Vec2 screen) const;
	// The layer that contains this node; null if it is in the world.
	const class Layer* layer() const;
	// Whether the node ignores the transforms of the nodes above it.
	bool free_standing() const { return _free_standing; }
	// The nearest canvas node above, whose transform this node follows; null if there is none, or if this node is
	// free-standing.
	CanvasNode* carrier() const;
	bool is_parallax() const { return _is_parallax; }
	void set_free_standing(bool on);

	// --- Look
	bool visible() const { return _visible; }
	void set_visible(bool on);
	// Whether the node and all its ancestors are visible.
	bool visible_in_tree() const;
	Color tint{};      // for this node and all nodes below it; values above 1 brighten
	Color self_tint{}; // for this node only
	int z = 0;         // −4096 to 4096
	bool z_relative = true;
	// 20 bits. A camera or view draws the node only if they have one of these bits in common.
	std::uint32_t visibility_bits = 1;
	Res<Material> material; // null: the parent's material if inherit_material is set, else none
	bool inherit_material = false;

	Signal<> became_visible, became_hidden;

	FIELDS(CanvasNode, Node, tint, self_tint, z, z_relative, visibility_bits, material, inherit_material)

protected:
	virtual void set_local_position(Vec2 position);
	// Subclasses call this whenever the result of local_transform() has changed.
	void moved() {
		if (!_world_stale) mark_moved();
	}
	// Called when the node or one above it has moved, if `_tells_moves` is set. Further moves cause no call until
	// world_transform() has been used again.
	virtual void world_moved() {}
	// Called after a change of visible().
	virtual void visible_changed() {}
	bool _tells_moves = false;
	bool _draws_over = false;
	bool _is_parallax = false;
	bool _is_interpolated = false;

private:
	friend class Tree;
	friend class Node;
	friend class TreeWalk;
	void mark_moved();
	Transform world_to_screen() const;
	mutable Transform _world;
	mutable bool _world_stale = true;
	bool _free_standing = false;
};

// A canvas node with position, rotation, scale and skew.
class Node2D : public CanvasNode {
public:
	Vec2 position() const { return _position; }
	void set_position(Vec2 position) {
		change([&] { _position = position; });
	}
	double rotation() const { return _rotation; }
	void set_rotation(double radians) {
		change([&] { _rotation = radians; });
	}
	Vec2 scale() const { return _scale; } // a negative scale mirrors the node
	void set_scale(Vec2 scale) {
		change([&] { _scale = scale; });
	}
	double skew() const { return _skew; }
	void set_skew(double radians) {
		change([&] { _skew = radians; });
	}

	Transform local_transform() const override;
	void set_local_transform(const Transform& transform) override;
	Transform drawn_transform() const override;

	// Whether the node is drawn between its places in the last two fixed steps, for smooth motion. After placing such a
	// node somewhere else, call reset_interpolation(), or it is seen sliding there.
	bool interpolated() const { return _is_interpolated; }
	void set_interpolated(bool on);
	// Whether an interpolated node has moved in the last fixed step. A node at rest is drawn on whole pixels.
	bool moving() const;
	void reset_interpolation();

	FIELDS(Node2D, CanvasNode)

protected:
	// Sets only the position. Setting a whole transform could change rotation and scale of a mirrored node, since the
	// same transform can be written in two ways.
	void set_local_position(Vec2 position) override { set_position(position); }

private:
	template <class Set> void change(Set set) {
		if (_is_interpolated) remember_place();
		set();
		moved();
	}
	void remember_place();
	Vec2 _position, _scale{1, 1};
	double _rotation = 0, _skew = 0;
	// Where the node was before the fixed step in which it last moved.
	Vec2 _old_position;
	double _old_rotation = 0;
	std::uint64_t _moved_in_step = 0;
};

// A layer of the screen with its own coordinates: nodes below it in the tree do not move with the world's camera. A
// layer may be anywhere in the tree; layers with higher numbers are drawn on top.
class Layer : public Node {
public:
	static constexpr int World = 0, Interface = 10, FlyingIcons = 90, Notices = 100, Tooltips = 200, DragPreview = 210,
	                     Ending = 300, Loading = 400, Transition = 410, Toast = 500;
	Layer() { _kind = Kind::Layer; }
	int layer = Interface;
	Vec2 offset;
	Vec2 scale{1, 1};
	bool visible() const { return _visible; }
	void set_visible(bool on);
	// From the layer's coordinates to design pixels.
	virtual Transform to_screen() const { return {{scale.x, 0}, {0, scale.y}, offset}; }

	FIELDS(Layer, Node, layer, offset, scale)
};
