/*
 * Strengthens a weapon attack by changing its record before it does damage. Both hooks lead to 加强,
 * whose mark 已结算 stays in the record, so the hit handler can tell which hits to report.
 */
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equipment_effect_resource.h"

namespace {
constexpr Key<bool> 已结算{"旧纽扣已结算"};

// Normal attacks do more damage. So do the skills of a bow, because their damage is computed from its normal attack.
class OldButtonEffect : public EquipmentEffectResource {
	double 普通攻击伤害加成 = 1;
	double 暴击伤害倍率加成 = 0;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override { 加强(攻击数据); }
	void 修正普攻基础快照(Record& 攻击数据) override { 加强(攻击数据); }

	void 加强(Record& 攻击数据) const {
		// An attack that passes through both hooks with the same record gets the bonus just once.
		if (攻击数据.get(已结算) || !是否武器攻击(攻击数据)) return;
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) + 普通攻击伤害加成);
		// A record without a multiplier counts as 2, so button_critical makes it 2.2.
		攻击数据.set(攻击键::暴击伤害倍率, 攻击数据.get(攻击键::暴击伤害倍率, 2) + 暴击伤害倍率加成);
		攻击数据.set(已结算, true);
	}

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (上下文.攻击数据->get(已结算)) 报告圣遗物实际触发(装备组件, "普通攻击命中");
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "button_sharpened")
			普通攻击伤害加成 = 3, 暴击伤害倍率加成 = 0;
		else if (重铸标识 == "button_critical")
			普通攻击伤害加成 = 2, 暴击伤害倍率加成 = 0.2;
		else
			return false;
		return true;
	}

	FIELDS(OldButtonEffect, EquipmentEffectResource, 普通攻击伤害加成, 暴击伤害倍率加成)
};

DEFINE_FIELDS(OldButtonEffect, field_range("普通攻击伤害加成", 0, 100), field_range("暴击伤害倍率加成", 0, 100))
}
