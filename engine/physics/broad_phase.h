#pragma once
#include "engine/core/math.h"
#include <box2d/b2_dynamic_tree.h>

class Collider;

// Finds colliders by the boxes around them. The tree below counts in floats; boxes are widened by what those round
// away, so far from the origin it finds a few too many and never too few.
class BroadPhase {
public:
	static constexpr int nowhere = -1;

	// Puts a collider into the tree or moves it there. Small moves cost a comparison.
	void place(Collider& collider, int& proxy, const Rect& box) {
		if (!usable(box)) return remove(proxy);
		if (proxy == nowhere)
			proxy = _tree.CreateProxy(widened(box, room), &collider);
		else if (!fits(_tree.GetFatAABB(proxy), box))
			_tree.MoveProxy(proxy, widened(box, room), {0, 0});
	}
	void remove(int& proxy) {
		if (proxy != nowhere) _tree.DestroyProxy(std::exchange(proxy, nowhere));
	}
	template <class Call> void each_in(const Rect& box, Call call) const {
		struct Answer {
			const b2DynamicTree& tree;
			Call& call;
			bool QueryCallback(int32 proxy) { return call(*static_cast<Collider*>(tree.GetUserData(proxy))), true; }
		} answer{_tree, call};
		if (usable(box)) _tree.Query(&answer, widened(box, 0));
	}

private:
	static constexpr double room = 12, furthest = 1e15;

	static bool usable(const Rect& box) {
		Vec2 end = box.end();
		return box.position.x > -furthest && box.position.y > -furthest && end.x < furthest && end.y < furthest;
	}
	static b2AABB widened(const Rect& box, double by) {
		Vec2 low = box.position, high = box.end();
		Vec2 rounding{std::max(std::abs(low.x), std::abs(high.x)) * 0x1p-22,
		              std::max(std::abs(low.y), std::abs(high.y)) * 0x1p-22};
		low = low - rounding - Vec2{by, by};
		high = high + rounding + Vec2{by, by};
		b2AABB result;
		result.lowerBound.Set(float(low.x), float(low.y));
		result.upperBound.Set(float(high.x), float(high.y));
		return result;
	}
	// Also not in a box many times too large, left by something that has shrunk.
	static bool fits(const b2AABB& in, const Rect& box) {
		b2AABB least = widened(box, 0), most = widened(box, 8 * room);
		return in.Contains(least) && most.Contains(in);
	}

	b2DynamicTree _tree;
};
