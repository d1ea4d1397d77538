/*
 * Moves, fades and enlarges two child sparks on two separate tweens, then frees the whole node
 * when the second tween has finished.
 */
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"

namespace {
constexpr Vec2 第一颗去处{-9, -5}, 第二颗去处{9, -5};
constexpr double 散去比例 = 1.35, 亮起时间 = 0.04;

// Two sparks, one after the other, for the two shots of a goblin elder's staff.
class 哥布林长老连发特效 : public Node2D {
	Ref<Node2D> 第一颗光点, 第二颗光点;
	double 第一颗淡出时间 = 0.32, 第二颗出现延迟 = 0.24, 第二颗淡出时间 = 0.25;

	void ready() override {
		// Both sparks are dereferenced below, so a scene that lacks either of them frees itself
		// instead.
		if (!第一颗光点 || !第二颗光点) return free_later();
		第二颗光点->tint.a = 0;
		auto 第一颗 = tween(*this);
		散去(第一颗, *第一颗光点, 第一颗去处, 第一颗淡出时间);
		auto 第二颗 = tween(*this);
		// With the defaults the second spark appears at 0.24 s, is fully lit at 0.28 s and gone at
		// 0.53 s.
		第二颗.wait(第二颗出现延迟).then().to(*第二颗光点, "tint.a", 1, 亮起时间).then();
		散去(第二颗, *第二颗光点, 第二颗去处, 第二颗淡出时间);
		第二颗.then().call([this] { free_later(); });
	}
	static void 散去(Tween& 过程, Node2D& 光点, Vec2 去处, double 时长) {
		过程.to(光点, "position", 去处, 时长)
		    .to(光点, "tint.a", 0, 时长)
		    .to(光点, "scale", 光点.scale() * 散去比例, 时长);
	}
	FIELDS(哥布林长老连发特效, Node2D, 第一颗光点, 第二颗光点, 第一颗淡出时间, 第二颗出现延迟, 第二颗淡出时间)
};

DEFINE_FIELDS(哥布林长老连发特效, field_range("第一颗淡出时间", 0.1, 1), field_range("第二颗出现延迟", 0.05, 1),
              field_range("第二颗淡出时间", 0.1, 1))
}
