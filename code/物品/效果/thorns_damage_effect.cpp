/*
 * Checks the hit against two switches, then deals true damage to the attacker and adds the damage
 * really done to the context's marks.
 */
#include "code/战斗/命中判断.h"
#include "code/物品/equip_node.h"
#include "code/物品/效果/反伤.h"

namespace {
// An enemy who hurts the wearer takes damage in return.
class ThornsDamageEffect : public EquipmentEffectResource {
public:
	double 反弹真实伤害 = 1;
	bool 仅敌人攻击触发 = true, 仅近战攻击触发 = false;

	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		const Record& 攻击 = *上下文.攻击数据;
		if (!有效命中(*上下文.结算结果)) return;
		if (仅近战攻击触发 && !是否近身攻击(攻击)) return;
		if (仅敌人攻击触发 && !是否来自敌人(攻击)) return;
		double 伤害 = 装备组件.对攻击者造成真实伤害(攻击, 反弹真实伤害).最终伤害;
		// Adds instead of overwriting, so an amount already stored counts too: 2 stored and 1
		// dealt make 3.
		上下文.标记.set(反伤实际伤害, 上下文.标记.get(反伤实际伤害) + 伤害);
	}

	FIELDS(ThornsDamageEffect, EquipmentEffectResource, 反弹真实伤害, 仅敌人攻击触发, 仅近战攻击触发)
};

DEFINE_FIELDS(ThornsDamageEffect, field_range("反弹真实伤害", 0, 999999))
}
