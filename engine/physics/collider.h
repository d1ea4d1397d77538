#pragma once
#include "engine/physics/layers.h"
#include "engine/physics/shape.h"

class Physics;

// The common base of bodies and areas. `layer` is the set of layers on which others find this collider; `mask` is the
// set on which it searches for others. Two colliders meet if at least one of them searches on a layer of the other.
class Collider : public Node2D {
public:
	Collider() { _tells_moves = true; }

	std::uint32_t layer() const { return _layer; }
	void set_layer(std::uint32_t bits);
	std::uint32_t mask() const { return _mask; }
	void set_mask(std::uint32_t bits);
	std::span<Shape* const> shapes() const { return _shapes; }
	// The box around all enabled shapes, in world coordinates; empty if there are none.
	Rect world_bounds();

	FIELDS(Collider, Node2D)

protected:
	void engine_enter() override;
	void engine_exit() override;
	void world_moved() final { changed(); }
	// Call this after a change that can affect overlaps or queries.
	void changed();

	Physics* _physics = nullptr; // null outside of a tree

private:
	friend class Physics;
	friend class Shape;
	friend class Area;
	friend class Barriers;
	friend class MovingBody;
	virtual bool is_area() const = 0;
	virtual bool can_be_found() const { return true; }
	// Updates `_origin`, `_box` and the hulls of all shapes.
	void renew();
	bool overlaps(const Collider& other) const;
	template <class Call> void each_hull(Call call) const {
		for (Shape* shape : _shapes)
			if (shape->_enabled && shape->_hull.count > 0) call(shape->_hull);
	}

	std::vector<Shape*> _shapes;
	Vec2 _origin;              // the collider's place in the world at the last renew()
	Rect _box;                 // the box around its enabled shapes at the last renew()
	std::uint64_t _number = 0; // counts up in the order in which colliders entered the tree
	std::uint32_t _layer = layers::World, _mask = layers::World;
	int _proxy = -1; // the collider's number in the broad phase
	bool _stale = false, _has_shape = false;
};
