#include "engine/core/object.h"
#include "engine/time/signal.h"

namespace object_table {
namespace {
std::vector<Place> storage;
std::vector<std::uint32_t> unused;
int living = 0;
}

std::uint32_t take(Object* object) {
	std::uint32_t place;
	if (unused.empty()) {
		place = std::uint32_t(storage.size());
		storage.emplace_back();
		places = storage.data();
	} else {
		place = unused.back();
		unused.pop_back();
	}
	storage[place].object = object;
	storage[place].life = Life::Alive;
	living++;
	return place;
}

void give_back(std::uint32_t place) {
	auto& entry = storage[place];
	entry.object = nullptr;
	entry.life = Life::Gone;
	living--;
	// Do not reuse the place after its generation has overflowed to 0, or object numbers would repeat.
	if (++entry.generation != 0) unused.push_back(place);
}

Object* find(ObjectId id) {
	std::uint32_t place = std::uint32_t(id);
	if (place >= storage.size() || storage[place].generation != std::uint32_t(id >> 32)) return nullptr;
	return storage[place].object;
}

int count() { return living; }
}

Object::~Object() {
	ConnectionBase::end_all(*this);
	object_table::give_back(_place);
}
