#pragma once
#include "engine/tree/canvas_node.h"

class 武器摆位;
class 战斗者;

// A node that is drawn in a pose, while its real place stays the same for movement and hits.
class 姿势图形 : public Node2D {
public:
	Transform 姿势;
	Transform drawn_transform() const override { return Node2D::drawn_transform() * 姿势; }

	FIELDS(姿势图形, Node2D)
};

// The pose of a hero and his weapon during a skill; the hero's child "技能姿势". The skill's clip animates these fields
// instead of the nodes: the weapon's node changes with the equipment, and other clips already move the body. When a
// clip ends, even early, the pose quickly returns to rest. In all fields 0 means at rest, and forward is where the hero
// looks.
class 技能姿势 : public Node {
public:
	// Call this when an arrow has left the bow. The string snaps back, and is then drawn again to `拉弦进度`.
	void 放弦() {
		if (拉弦进度 > 0) _放弦 = 1;
	}

	double 身体压低 = 0, 身体倾斜 = 0, 身体后坐 = 0; // crouching: 0 to 1; leaning: degrees; recoil: px
	double 身体腾空 = 0, 身体转身 = 0;               // jump: px; spin around the upright axis: full turns
	double 武器旋转 = 0, 武器伸展 = 0;               // turn: degrees; stretch: 0 is the normal length, 1 twice that
	// Keeps the weapon in front of the body, however far it is turned back.
	bool 武器横挡 = false;
	Vec2 武器位移, 副手位移;
	double 拉弦进度 = 0; // 0 to 1

	Ref<Node2D> 刀光; // the parent of all blade lights that clips show; when a clip ends, the lights go out

	void ready() override;
	void frame(double delta) override;
	void field_changed(Id) override { set_frame_enabled(true); }
	FIELDS(技能姿势, Node, 身体压低, 身体倾斜, 身体后坐, 身体腾空, 身体转身, 武器旋转, 武器伸展, 武器横挡, 武器位移,
	       副手位移, 拉弦进度, 刀光)

private:
	struct 摆放 {
		Vec2 位移;
		double 旋转 = 0, 倾斜 = 0; // 倾斜 leaves his feet where they are
		Vec2 伸缩;
		摆放 加(const 摆放& 另一个, double 份额) const {
			return {位移 + 另一个.位移 * 份额, 旋转 + 另一个.旋转 * 份额, 倾斜 + 另一个.倾斜 * 份额,
			        伸缩 + 另一个.伸缩 * 份额};
		}
		bool operator==(const 摆放&) const = default;
	};
	enum 部位 { 身体, 武器, 副手, 部位数 };
	using 全身 = std::array<摆放, 部位数>;

	全身 当前() const;
	void 收势();
	void 熄灭刀光();
	void 放到身后(Node& 武器, bool 在身后);
	void 拉弦();
	战斗者* 主人() const;
	武器摆位* 手中() const;

	全身 _余势;           // the pose in which the last clip ended …
	double _余势份额 = 0; // … and how much of it is left, from 1 to 0
	double _放弦 = 0;
	bool _已拉弦 = false, _在身后 = false;
};
