#pragma once
#include "engine/tree/canvas_node.h"

class 武器摆位;
class 战斗者;

// Drawn in a pose on top of where it stands. Whoever moves it goes on undisturbed, and hits know nothing of the pose.
class 姿势图形 : public Node2D {
public:
	Transform 姿势;
	Transform drawn_transform() const override { return Node2D::drawn_transform() * 姿势; }

	FIELDS(姿势图形, Node2D)
};

// How a hero holds himself and his weapon in the clip of a skill, which keys these values. The clips cannot name the
// weapon, since equipment replaces it, and his own clips move the same body. When a clip ends, in whatever way, he
// soon stands as before. The child "技能姿势"; forward is where he looks, and 0 is at rest.
class 技能姿势 : public Node {
public:
	// An arrow has left the string, which is then drawn again as far as the clip says.
	void 放弦() {
		if (拉弦进度 > 0) _放弦 = 1;
	}

	double 身体压低 = 0, 身体倾斜 = 0, 身体后坐 = 0; // 0 to 1; degrees; px
	double 身体腾空 = 0, 身体转身 = 0;               // px; turns around himself
	double 武器旋转 = 0, 武器伸展 = 0;               // degrees; 1 is twice as long
	bool 武器横挡 = false;                           // before his body, however far it is turned
	Vec2 武器位移, 副手位移;
	double 拉弦进度 = 0; // 0 to 1

	Ref<Node2D> 刀光; // the lights of blades, which the clips show; none outlasts its clip

	void ready() override;
	void frame(double delta) override;
	void field_changed(Id) override { set_frame_enabled(true); }
	FIELDS(技能姿势, Node, 身体压低, 身体倾斜, 身体后坐, 身体腾空, 身体转身, 武器旋转, 武器伸展, 武器横挡, 武器位移,
	       副手位移, 拉弦进度, 刀光)

private:
	struct 摆放 {
		Vec2 位移;
		double 旋转 = 0, 倾斜 = 0; // leaning, he keeps his feet on the ground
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

	全身 _余势;           // what is left of the last clip's pose …
	double _余势份额 = 0; // … which fades
	double _放弦 = 0;
	bool _已拉弦 = false, _在身后 = false;
};
