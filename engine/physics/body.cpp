#include "engine/physics/body.h"

DEFINE_FIELDS(Body)
DEFINE_FIELDS(StaticBody)

void Body::add_exception(Body& other) {
	std::erase_if(_exceptions, [](auto& body) { return !body; });
	if (!excepts(other)) _exceptions.push_back(other);
}

void Body::remove_exception(Body& other) {
	std::erase_if(_exceptions, [&](auto& body) { return !body || body == &other; });
}
