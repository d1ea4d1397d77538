/*
 * Adds critical chance and critical damage to the record of a combo's second weapon swing, then
 * marks the record. The hit handler reads this mark and reports only critical hits.
 */
#include "code/战斗/hit_result.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equipment_effect_resource.h"

namespace {
constexpr Key<bool> 已结算{"权力钻戒已结算"};

// The second swing of each combo has a higher chance of a critical hit.
class PowerRingEffect : public EquipmentEffectResource {
	double 连击第二击暴击率加成 = 45; // percent points
	double 第二击暴击伤害倍率加成 = 0;

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override {
		if (攻击数据.get(攻击键::本轮连击序号) != 2 || 攻击数据.get(已结算) || !是否武器攻击(攻击数据)) return;
		攻击数据.set(攻击键::暴击率加成, 攻击数据.get(攻击键::暴击率加成) + 连击第二击暴击率加成);
		// Starts from 2 if the record has no multiplier yet: ring_tempo gives 2 + 0.5 = 2.5.
		攻击数据.set(攻击键::暴击伤害倍率, 攻击数据.get(攻击键::暴击伤害倍率, 2) + 第二击暴击伤害倍率加成);
		// Without this mark, the same record would get the bonuses again if it came through here
		// twice.
		攻击数据.set(已结算, true);
	}

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (上下文.攻击数据->get(已结算) && 上下文.结算结果->是否暴击) 报告圣遗物实际触发(装备组件, "连击第二击暴击");
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "ring_unleashed")
			连击第二击暴击率加成 = 70, 第二击暴击伤害倍率加成 = 0;
		else if (重铸标识 == "ring_tempo")
			连击第二击暴击率加成 = 30, 第二击暴击伤害倍率加成 = 0.5;
		else
			return false;
		return true;
	}

	FIELDS(PowerRingEffect, EquipmentEffectResource, 连击第二击暴击率加成, 第二击暴击伤害倍率加成)
};

DEFINE_FIELDS(PowerRingEffect, field_range("连击第二击暴击率加成", 0, 100), field_range("第二击暴击伤害倍率加成", 0, 5))
}
