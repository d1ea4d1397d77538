#include "code/战斗/stats.h"
#include "code/物品/equipment_effect_resource.h"

namespace {
constexpr double 低血比例 = 0.5;

// Each kill heals the wearer.
class ParasiteSeedEffect : public EquipmentEffectResource {
	double 击杀回复生命百分比 = 2; // of the wearer's maximum health
	double 击杀恢复精力 = 0;
	bool 仅低血回复 = false;

	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		Stats* 属性 = 上下文.属性节点;
		if (!属性) return;
		bool 有效 = 击杀恢复精力 > 0 && !属性->精力是否已满();
		if (有效) 属性->恢复精力(击杀恢复精力);
		if (可回血(*属性)) 有效 |= 属性->恢复血量(属性->最大血量 * 击杀回复生命百分比 / 100) > 0;
		if (有效) 报告圣遗物实际触发(装备组件, "击杀恢复");
	}
	// Fire may kill an enemy after the hero who caused the fire has fallen.
	bool 可回血(const Stats& 属性) const {
		return 属性.是否存活() && (!仅低血回复 || 属性.血量 < 属性.最大血量 * 低血比例);
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "seed_vigor")
			击杀回复生命百分比 = 1.5, 击杀恢复精力 = 1, 仅低血回复 = false;
		else if (重铸标识 == "seed_hunger")
			击杀回复生命百分比 = 4, 击杀恢复精力 = 0, 仅低血回复 = true;
		else
			return false;
		return true;
	}

	FIELDS(ParasiteSeedEffect, EquipmentEffectResource, 击杀回复生命百分比, 击杀恢复精力, 仅低血回复)
};

DEFINE_FIELDS(ParasiteSeedEffect, field_range("击杀回复生命百分比", 0, 100), field_range("击杀恢复精力", 0, 99))
}
