#pragma once
#include "code/战斗/战斗层.h"
#include "code/物品/equipment_effect_resource.h"
#include "code/物品/命中计数.h"
#include "engine/physics/geometry.h"

class HurtBox;
class Node2D;

// A main weapon with a special attack: it follows every n-th of the wearer's normal attacks that hurt somebody, in
// their direction. Derived classes say where and how it strikes.
class 计数特技 : public EquipmentEffectResource {
public:
	int 触发攻击次数 = 3;
	bool 仅普通近战触发 = true; // false: shots count, too
	std::uint32_t 攻击遮罩 = layers::EnemyHurtBoxes;

	void 装备时生效(EquipNode& 装备组件) override { _计数.重置(); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override;
	FIELDS(计数特技, EquipmentEffectResource, 触发攻击次数, 仅普通近战触发, 攻击遮罩)

protected:
	struct 一次 {
		Ref<Node2D> 持有者;
		Ref<Node> 触发目标; // the enemy whose hurt has set it off
		double 朝向 = 1;

		Vec2 持有者大小() const;
		// The place in the world for an offset in his own coordinates, on the side that he strikes.
		Vec2 身前(Vec2 偏移) const;
	};
	// Called after the hit that has set it off, in the same step.
	virtual void 施展(const 一次& 特技) = 0;

	// All hurt boxes within 形状, each once. 触发目标 comes first, whatever layer it is on.
	std::vector<Ref<HurtBox>> 范围内(const 一次& 特技, const Outline& 形状, const Transform& 处) const;

private:
	命中计数 _计数;
};
