#pragma once
#include "engine/core/math.h"

class Collider;

// Finds colliders by their layers and the boxes around them. The world is divided into squares, and each collider is
// listed in the squares that its box touches. So the cost of a search does not depend on the number of colliders
// elsewhere.
class BroadPhase {
public:
	static constexpr int nowhere = -1;

	BroadPhase() { _first.fill(nowhere); }
	// Updates the box and layers of a collider. This is cheap if the collider stays in the same squares.
	void place(Collider& collider, int& proxy, std::uint32_t layer, const Rect& box);
	void remove(int& proxy);
	// Calls `call` once with each collider on one of the layers in `mask` whose box overlaps `box`.
	template <class Call> void each_in(const Rect& box, std::uint32_t mask, Call call) const {
		if (!usable(box)) return;
		auto check = [&](const Entry& entry) {
			if (entry.layer & mask && entry.box.intersects(box)) call(*entry.who);
		};
		Squares asked = squares(box);
		if (asked.are_many()) {
			for (auto& entry : _entries) check(entry);
			return;
		}
		for (int large : _large) check(_entries[large]);
		asked.each([&](int x, int y) {
			for (int i = _first[chain(x, y)]; i != nowhere; i = _listed[i].next) {
				auto& listed = _listed[i];
				// A collider may be listed in several of these squares; take it only in the first one.
				if (listed.layer & mask && listed.x == x && listed.y == y && (listed.is_leftmost || x == asked.left) &&
				    (listed.is_topmost || y == asked.top))
					check(_entries[listed.entry]);
			}
		});
	}

private:
	static constexpr double size = 128, furthest = 1e11;

	struct Squares {
		int left, top, right, bottom;
		// Whether these are more than 64 squares. Colliders that cover so many, such as the ground, are kept in
		// `_large`.
		bool are_many() const { return (right - left + 1.0) * (bottom - top + 1.0) > 64; }
		template <class Call> void each(Call call) const {
			for (int y = top; y <= bottom; y++)
				for (int x = left; x <= right; x++) call(x, y);
		}
		bool operator==(const Squares&) const = default;
	};
	struct Entry {
		Collider* who;
		std::uint32_t layer; // 0 in an unused entry
		Rect box;
		Squares at;
	};
	struct Listed {
		std::uint32_t layer;
		int entry;
		int x, y;
		bool is_leftmost, is_topmost;
		int next;
	};

	static bool usable(const Rect& box) {
		Vec2 end = box.end();
		return box.position.x > -furthest && box.position.y > -furthest && end.x < furthest && end.y < furthest;
	}
	static Squares squares(const Rect& box) {
		auto square = [](double place) { return int(std::floor(place / size)); };
		return {square(box.position.x), square(box.position.y), square(box.end().x), square(box.end().y)};
	}
	void list(int proxy);
	void unlist(int proxy);

	std::vector<Entry> _entries; // the index is the collider's proxy
	std::vector<int> _large, _free;
	// A hash table: each chain lists the colliders of several squares that are far from each other. So the table does
	// not grow when a fighter walks further and further.
	static constexpr unsigned chains = 1024;
	static unsigned chain(int x, int y) { return (unsigned(x) + 389 * unsigned(y)) % chains; }
	std::array<int, chains> _first;
	std::vector<Listed> _listed;
	int _unused = nowhere;
};
