#pragma once
#include "engine/physics/layers.h"
#include "engine/physics/shape.h"

class Physics;

// What bodies and areas have in common: their shapes, the layers on which others find them, and the mask of the layers
// in which they look for others. A pair needs only one mask: whoever looks, finds.
class Collider : public Node2D {
public:
	Collider() { _tells_moves = true; }

	std::uint32_t layer() const { return _layer; }
	void set_layer(std::uint32_t bits);
	std::uint32_t mask() const { return _mask; }
	void set_mask(std::uint32_t bits);
	std::span<Shape* const> shapes() const { return _shapes; }
	// Around all enabled shapes, in the world; empty without any.
	Rect world_bounds();

	FIELDS(Collider, Node2D)

protected:
	void engine_enter() override;
	void engine_exit() override;
	void world_moved() final { changed(); }
	// To be called when something changed that others may notice.
	void changed();

	Physics* _physics = nullptr; // while it is in a tree

private:
	friend class Physics;
	friend class Shape;
	friend class Area;
	friend class Barriers;
	friend class MovingBody;
	virtual bool is_area() const = 0;
	virtual bool can_be_found() const { return true; }
	// Brings hulls and box up to date.
	void renew();
	bool overlaps(const Collider& other) const;
	template <class Call> void each_hull(Call call) const {
		for (Shape* shape : _shapes)
			if (shape->_enabled && shape->_hull.count > 0) call(shape->_hull);
	}

	std::vector<Shape*> _shapes;
	Vec2 _origin;              // its place in the world, and
	Rect _box;                 // the box around its enabled shapes, when last renewed
	std::uint64_t _number = 0; // in the order in which colliders entered the tree
	std::uint32_t _layer = layers::World, _mask = layers::World;
	int _proxy = -1; // in the broad phase
	bool _stale = false, _has_shape = false;
};
