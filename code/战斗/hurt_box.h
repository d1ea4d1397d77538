#pragma once
#include "code/战斗/hit_result.h"
#include "engine/physics/area.h"

class BasicMoveNode;
class Stats;

// Where a fighter can be hit, his child "HurtBox". Every attack on him comes in here and is led past everybody who has
// a say in it.
class HurtBox : public Area {
public:
	// The one way to hit somebody. Hooks may change the attack data.
	HitResult 受到武器伤害(Record& 攻击数据);

	// --- Closed, it cannot be found any more; a hit already on its way still lands.
	void 立即关闭受击框();
	void 重新开启受击框();
	void 设置临时碰撞禁用(bool 是否禁用);

	// --- A ranger's arrow also hits where the body was when it was knocked away.
	struct 宽容形状 {
		Ref<Shape> 形状节点;
		Transform 变换;
	};
	bool 是否允许游侠无敌帧接触() const;
	std::vector<宽容形状> 获取游侠击退宽容形状();

	Ref<Stats> 属性节点;
	Ref<BasicMoveNode> 移动节点;
	Ref<Node2D> 承伤角色;
	Vec2 伤害跳字偏移, 恢复跳字额外偏移{0, -12};
	double 游侠击退命中宽容时间 = 0.25;

	void enter() override;
	FIELDS(HurtBox, Area, 属性节点, 移动节点, 承伤角色, 伤害跳字偏移, 恢复跳字额外偏移, 游侠击退命中宽容时间)
};
