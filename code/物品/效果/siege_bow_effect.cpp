/*
 * Raises the armour-break chance in the record of ranged and skill attacks, except those whose
 * source is 核心.
 */
#include "code/战斗/攻击键.h"
#include "code/物品/equipment_effect_resource.h"

namespace {
// Shots and skills have a higher chance to break armour.
class SiegeBowEffect : public EquipmentEffectResource {
public:
	double 破甲率加成 = 0.1;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override {
		Id 类型 = 攻击数据.get(攻击键::攻击类型);
		if ((类型 != "远程" && 类型 != "技能") || 攻击数据.get(攻击键::来源系统) == 攻击来源::核心) return;
		// Limits the earlier bonus to 0 to 1 before adding: -0.2 counts as 0 and gives 0.1.
		攻击数据.set(攻击键::破甲率加成, std::clamp(攻击数据.get(攻击键::破甲率加成), 0.0, 1.0) + 破甲率加成);
	}

	FIELDS(SiegeBowEffect, EquipmentEffectResource, 破甲率加成)
};

DEFINE_FIELDS(SiegeBowEffect, field_range("破甲率加成", 0, 1))
}
