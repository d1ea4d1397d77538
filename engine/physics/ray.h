#pragma once
#include "engine/physics/physics.h"
#include "engine/tree/canvas_node.h"

// A ray from the node's place to a target, updated at the beginning of each fixed step. If its parent is a body or an
// area, the ray ignores the parent.
class Ray : public Node2D {
public:
	bool enabled = true;
	Vec2 target{0, 50}; // in the ray's own coordinates
	std::uint32_t mask = layers::World;
	bool meets_bodies = true, meets_areas = false;

	// The first thing that the ray met at the last update.
	const std::optional<RayHit>& hit() const { return _hit; }
	Collider* met() const { return _hit ? _hit->who.get() : nullptr; }
	// Updates the ray immediately, even if it is switched off, and returns the new result.
	const std::optional<RayHit>& refresh();

	FIELDS(Ray, Node2D, enabled, target, mask, meets_bodies, meets_areas)

protected:
	void engine_enter() override;
	void engine_exit() override;

private:
	std::optional<RayHit> _hit;
	const Collider* _carrier = nullptr;
};
