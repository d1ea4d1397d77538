#include "engine/physics/ray.h"
#include "engine/physics/collider.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Ray)

void Ray::engine_enter() {
	_carrier = dynamic_cast<Collider*>(parent());
	tree()->physics()._rays.push_back(this);
}

void Ray::engine_exit() {
	std::erase(tree()->physics()._rays, this);
	_hit.reset();
}

const std::optional<RayHit>& Ray::refresh() {
	_hit.reset();
	if (!tree() || (!meets_bodies && !meets_areas)) return _hit;
	auto meets = !meets_areas ? Physics::Meets::Bodies : meets_bodies ? Physics::Meets::Both : Physics::Meets::Areas;
	return _hit = tree()->physics().ray(world_position(), to_world(target), {.mask = mask, .asker = _carrier}, meets);
}
