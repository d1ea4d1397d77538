#include "engine/ui/keys.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(KeyMap)

std::span<const Id> Keys::keys_of(Id action) {
	if (!_map) _map = _tree.resources().load<KeyMap>("按键");
	if (!_map) _map = make_resource<KeyMap>();
	auto found = _map->actions.find(action);
	return found == _map->actions.end() ? std::span<const Id>() : found->second;
}

bool Keys::held(Id action) {
	return std::ranges::any_of(keys_of(action),
	                           [this](Id key) { return std::ranges::find(_held, key) != _held.end(); });
}

void Keys::note(const InputEvent& event) {
	if (event.kind == InputEvent::Kind::KeyUp)
		std::erase(_held, event.key);
	else if (event.kind == InputEvent::Kind::KeyDown && !event.repeat)
		_held.push_back(event.key);
}
