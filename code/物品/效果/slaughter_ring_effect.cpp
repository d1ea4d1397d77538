/*
 * Shortens cool-downs through the wearer's SkillCaster after a kill and may restore energy through
 * the stats. The two steps are independent: if one can't act, the other still can, and one success
 * is enough for the report.
 */
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"

namespace {
// Each kill shortens the cool-down of the wearer's active skills.
class SlaughterRingEffect : public EquipmentEffectResource {
	double 每次击杀缩短冷却秒数 = 1;
	double 击杀恢复精力 = 0;

	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		auto 技能 = 上下文.持有者 ? 上下文.持有者->child<SkillCaster>("SkillCaster") : nullptr;
		bool 有效 = 技能 && 技能->缩短全部占槽主动技能冷却(每次击杀缩短冷却秒数);
		// Full energy must not count as a success, or a kill without any effect would be reported.
		if (Stats* 属性 = 上下文.属性节点; 属性 && 击杀恢复精力 > 0 && !属性->精力是否已满()) {
			属性->恢复精力(击杀恢复精力);
			有效 = true;
		}
		if (有效) 报告圣遗物实际触发(装备组件, "击杀收割");
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "slaughter_haste")
			每次击杀缩短冷却秒数 = 1.5, 击杀恢复精力 = 0;
		else if (重铸标识 == "slaughter_vigor")
			每次击杀缩短冷却秒数 = 0.7, 击杀恢复精力 = 1;
		else
			return false;
		return true;
	}

	FIELDS(SlaughterRingEffect, EquipmentEffectResource, 每次击杀缩短冷却秒数, 击杀恢复精力)
};

DEFINE_FIELDS(SlaughterRingEffect, field_range("每次击杀缩短冷却秒数", 0, 60), field_range("击杀恢复精力", 0, 99))
}
