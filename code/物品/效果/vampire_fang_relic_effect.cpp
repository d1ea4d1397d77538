#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"

namespace {
// After every 成长所需击杀数 kills, the wearer's maximum health grows for the rest of the run.
class VampireFangRelicEffect : public EquipmentEffectResource {
	int 成长所需击杀数 = 3;
	double 每次成长血量上限 = 1;
	double 击杀回复生命比例 = 0; // of the wearer's maximum health

	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		bool 有效 = 成长(装备组件);
		Stats* 属性 = 上下文.属性节点;
		if (属性 && 属性->是否存活()) 有效 |= 属性->恢复血量(属性->最大血量 * 击杀回复生命比例) > 0;
		if (有效) 报告圣遗物实际触发(装备组件, "血量成长");
	}
	bool 成长(EquipNode& 装备组件) {
		if (每次成长血量上限 <= 0 || ++_击杀数 < 成长所需击杀数) return false;
		// A reforge may lower the number of kills needed. Then the kills so far can be enough for several steps of
		// growth.
		int 次数 = _击杀数 / 成长所需击杀数;
		_击杀数 %= 成长所需击杀数;
		装备组件.增加消耗品成长("最大血量", 次数 * 每次成长血量上限);
		return true;
	}

	void 接续计数(const EquipmentEffectResource& 之前的) override {
		_击杀数 = static_cast<const VampireFangRelicEffect&>(之前的)._击杀数;
	}
	void 卸下时失效(EquipNode&) override { _击杀数 = 0; }

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "fang_warden")
			击杀回复生命比例 = 0.01;
		else if (重铸标识 == "fang_frenzy")
			成长所需击杀数 = 2;
		else
			return false;
		return true;
	}

	FIELDS(VampireFangRelicEffect, EquipmentEffectResource, 成长所需击杀数, 每次成长血量上限, 击杀回复生命比例)

	int _击杀数 = 0; // kills since the maximum health last grew
};

DEFINE_FIELDS(VampireFangRelicEffect, field_range("成长所需击杀数", 1, 20), field_range("每次成长血量上限", 0, 10),
              field_range("击杀回复生命比例", 0, 0.2))
}
