#pragma once
#include "code/战斗/战斗层.h"
#include "code/物品/equipment_effect_resource.h"
#include "code/物品/命中计数.h"
#include "engine/physics/geometry.h"

class HurtBox;
class Node2D;

// A main weapon with a special attack. Every n-th normal attack that hurts an enemy triggers it, in the direction of
// that attack. Subclasses define where and how it strikes.
class 计数特技 : public EquipmentEffectResource {
public:
	int 触发攻击次数 = 3;
	bool 仅普通近战触发 = true; // true: only melee attacks count; false: shots count as well
	std::uint32_t 攻击遮罩 = layers::EnemyHurtBoxes;

	void 装备时生效(EquipNode& 装备组件) override { _计数.重置(); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override;
	FIELDS(计数特技, EquipmentEffectResource, 触发攻击次数, 仅普通近战触发, 攻击遮罩)

protected:
	struct 一次 {
		Ref<Node2D> 持有者;
		Ref<Node> 触发目标; // the enemy whose hit has triggered the special attack
		double 朝向 = 1;

		Vec2 持有者大小() const;
		// Returns the place in the world at 偏移 from the hero. 偏移 is in the hero's coordinates; a positive x points
		// in the direction of the attack.
		Vec2 身前(Vec2 偏移) const;
	};
	// Called in the same step, after the hit that has triggered the special attack.
	virtual void 施展(const 一次& 特技) = 0;

	// All hurt boxes within 形状, without duplicates. 触发目标 comes first and is included whatever its layer is.
	std::vector<Ref<HurtBox>> 范围内(const 一次& 特技, const Outline& 形状, const Transform& 处) const;

private:
	命中计数 _计数;
};
