#pragma once
#include "code/武器/攻击目标.h"
#include "engine/tree/canvas_node.h"

class HurtBox;
class Shape;

// The common base of arrows and orbs: who shot them at whom, and how they find what they hit. In each step they test
// the way they have flown. Testing only for overlaps would miss a body through which they fly within one step.
class 飞行投射物 : public Node2D, public 投射物 {
public:
	// The target's present position. If the target is gone, the position of its hurt box. If both are gone, `默认值`.
	virtual Vec2 获取当前目标位置(Vec2 默认值) const;
	virtual HurtBox* 获取当前受击区域() const { return _目标受击区域.get(); } // null if there is none

	FIELDS(飞行投射物, Node2D)

protected:
	struct 触碰 {
		double 比例; // 0 to 1, along the way
		Vec2 位置, 法线;
	};
	// Finds where a point that moves from `起点` to `终点` first meets a shape placed by `变换`. If the point starts
	// inside the shape, the result is the nearest point on its edge.
	static std::optional<触碰> 寻找触碰(const Shape& 形状, const Transform& 变换, Vec2 起点, Vec2 终点);
	// True if the way leads through an enabled shape of the hurt box. If all its shapes are disabled: true if the way
	// comes within `无形状距离` px of the hurt box's position.
	static bool 途经(const HurtBox& 区域, Vec2 起点, Vec2 终点, double 无形状距离);

	void 接受目标(const 投射物配置& 配置);
	// False for the shooter's own hurt box.
	bool 可命中(const HurtBox& 区域) const;

	Ref<Node> _发射者;
	Ref<Node2D> _目标节点;
	Ref<HurtBox> _目标受击区域;
	Record _攻击数据;
	Vec2 _瞄准偏移, _目标位置;
};
