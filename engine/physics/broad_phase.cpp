#include "engine/physics/broad_phase.h"

void BroadPhase::place(Collider& collider, int& proxy, std::uint32_t layer, const Rect& box) {
	if (!layer || !usable(box)) return remove(proxy);
	Squares at = squares(box);
	bool listed = proxy != nowhere;
	if (!listed && _free.empty()) {
		proxy = int(_entries.size());
		_entries.emplace_back();
	} else if (!listed) {
		proxy = _free.back();
		_free.pop_back();
	}
	bool stays = listed && _entries[proxy].at == at && _entries[proxy].layer == layer;
	if (listed && !stays) unlist(proxy);
	_entries[proxy] = {&collider, layer, box, at};
	if (!stays) list(proxy);
}

void BroadPhase::remove(int& proxy) {
	if (proxy == nowhere) return;
	unlist(proxy);
	_entries[proxy].layer = 0;
	_free.push_back(std::exchange(proxy, nowhere));
}

void BroadPhase::list(int proxy) {
	auto& [who, layer, box, at] = _entries[proxy];
	if (at.are_many()) return _large.push_back(proxy);
	at.each([&](int x, int y) {
		int place = _unused;
		if (place == nowhere) {
			place = int(_listed.size());
			_listed.emplace_back();
		} else {
			_unused = _listed[place].next;
		}
		int& first = _first[chain(x, y)];
		_listed[place] = {layer, proxy, x, y, x == at.left, y == at.top, first};
		first = place;
	});
}

void BroadPhase::unlist(int proxy) {
	auto& at = _entries[proxy].at;
	if (at.are_many()) {
		std::erase(_large, proxy);
		return;
	}
	at.each([&](int x, int y) {
		int* link = &_first[chain(x, y)];
		while (_listed[*link].entry != proxy || _listed[*link].x != x || _listed[*link].y != y)
			link = &_listed[*link].next;
		int place = std::exchange(*link, _listed[*link].next);
		_listed[place].next = std::exchange(_unused, place);
	});
}
