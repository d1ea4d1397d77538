#include "engine/physics/body.h"

DEFINE_FIELDS(Body)
DEFINE_FIELDS(StaticBody)

void Body::add_exception(Body& other) {
	// Before the list needs more memory, remove the handles of freed bodies.
	if (_exceptions.size() == _exceptions.capacity()) std::erase_if(_exceptions, [](auto& body) { return !body; });
	auto place = std::ranges::lower_bound(_exceptions, other.object_id(), {}, &Ref<Body>::object_id);
	if (place == _exceptions.end() || *place != &other) _exceptions.insert(place, other);
}

void Body::remove_exception(Body& other) {
	auto [begin, end] = std::ranges::equal_range(_exceptions, other.object_id(), {}, &Ref<Body>::object_id);
	_exceptions.erase(begin, end);
}
