#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class Canvas;
class Material;

// A node that has a place on the screen: a transform, a tint, a depth, and something to draw. Nodes of the same z are
// drawn in tree order, children over their parents. Plain nodes in between pass transform and tint on to their
// children.
class CanvasNode : public Node {
public:
	CanvasNode() { _kind = Kind::Canvas; }

	// Draws the node, in its own coordinates. Called in each frame in which it can be seen; nothing that was drawn is
	// kept.
	virtual void draw(Canvas& canvas) {}
	// Draws over the node's children. Only called where `_draws_over` is set.
	virtual void draw_over(Canvas& canvas) {}
	// The area that draw() covers, in the node's coordinates. When it lies outside of the view, draw() is not called.
	// Nothing means "always draw".
	virtual std::optional<Rect> drawn_area() const { return {}; }
	// The area, in its own coordinates, to which the drawing of all nodes below it is cut. Nothing: no cutting.
	virtual std::optional<Rect> children_clip() const { return {}; }

	// --- Place
	virtual Transform local_transform() const { return {}; }
	virtual void set_local_transform(const Transform& transform) {}
	// The local transform with which it is drawn in this frame. Differs from local_transform() only for interpolated
	// nodes, which are drawn between two fixed steps.
	virtual Transform drawn_transform() const { return local_transform(); }
	// The place in the world at which it is drawn in this frame. Use it in frame callbacks for things that follow the
	// node, such as a camera or a bar over somebody's head.
	Vec2 drawn_position() const;
	// Always up to date. The transform of a layer is not part of it.
	const Transform& world_transform() const;
	void set_world_transform(const Transform& transform);
	Vec2 world_position() const { return world_transform().origin; }
	void set_world_position(Vec2 position);
	Vec2 to_world(Vec2 point) const { return world_transform() * point; }
	Vec2 to_local(Vec2 world) const { return world_transform().inverse() * world; }
	// From the node's coordinates to design pixels of the view and back, through camera or layer as they are now.
	Vec2 to_screen(Vec2 point) const;
	Vec2 from_screen(Vec2 screen) const;
	// The layer in which it lies; null in the world.
	const class Layer* layer() const;
	// Does not follow its parent's transform.
	bool free_standing() const { return _free_standing; }
	// The node whose transform it follows; null at the top of the world or of a layer.
	CanvasNode* carrier() const;
	bool is_parallax() const { return _is_parallax; }
	void set_free_standing(bool on);

	// --- Look
	bool visible() const { return _visible; }
	void set_visible(bool on);
	// Whether it and all its ancestors are visible.
	bool visible_in_tree() const;
	Color tint{};      // for it and all nodes below it; above 1 brightens
	Color self_tint{}; // for it alone
	int z = 0;         // −4096 to 4096
	bool z_relative = true;
	std::uint32_t visibility_bits = 1; // 20 bits, matched with those of a view
	Res<Material> material;            // null: the parent's, where inherit_material is set, else none
	bool inherit_material = false;

	Signal<> became_visible, became_hidden;

	FIELDS(CanvasNode, Node, tint, self_tint, z, z_relative, visibility_bits, material, inherit_material)

protected:
	virtual void set_local_position(Vec2 position);
	// Call this after every change of what local_transform() answers.
	void moved() {
		if (!_world_stale) mark_moved();
	}
	// Called once when the world transform is no longer up to date. Only where `_tells_moves` is set.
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
	Vec2 scale() const { return _scale; } // a negative one mirrors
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

	// Whether it is drawn between its places in the last two fixed steps, for smooth motion. After a jump, call
	// reset_interpolation(), or it is seen sliding there.
	bool interpolated() const { return _is_interpolated; }
	void set_interpolated(bool on);
	// Whether an interpolated node is on its way between two places. At rest it is drawn on whole pixels.
	bool moving() const;
	void reset_interpolation();

	FIELDS(Node2D, CanvasNode)

protected:
	// Sets the position alone. Taking a whole transform apart would change rotation and scale of a mirrored node.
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
	// Where it was before the fixed step in which it last moved.
	Vec2 _old_position;
	double _old_rotation = 0;
	std::uint64_t _moved_in_step = 0;
};

// A layer of the screen with its own coordinates: what is below it does not move with the world's camera. A layer may
// stand anywhere in the tree; only its number decides what lies on top.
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
