/*
 * Sets a damage multiplier on the wearer's stats just before a hit and removes it right after, so
 * that it doesn't outlast the hit. _已减免 counts the hits used up and returns to 0 when a fight
 * starts or ends.
 */
#include "code/战斗/hit_result.h"
#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"

namespace {
constexpr Id 减免来源 = "pressed_copper_mitigation";

// The first hits that the wearer takes in a fight do less damage. Hits without damage aren't counted.
class PressedCopperEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("copper_double")) return 减免次数 = 2, 减免倍率 = 0.5, true;
		if (标识 == Id("copper_quench")) return 减免次数 = 1, 减免倍率 = 0.3, true;
		return false;
	}
	void 卸下时失效(EquipNode& 装备组件) override { 撤回(装备组件.获取属性节点()); }
	void 敌人遭遇开始(EquipNode&) override { _已减免 = 0; }
	void 敌人遭遇结束(EquipNode&) override { _已减免 = 0; }

	void 受击前处理(装备效果上下文& 上下文, EquipNode&) override {
		if (_已减免 < 减免次数 && 上下文.属性节点) 上下文.属性节点->设置伤害承受倍率来源(减免来源, 减免倍率);
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		// Comes before the early return, so that a hit that isn't counted also removes the
		// multiplier.
		撤回(上下文.属性节点);
		// With copper_double, two counted hits raise _已减免 to 2; the third gets no multiplier and
		// no report.
		if (_已减免 >= 减免次数 || !有效命中(*上下文.结算结果)) return;
		_已减免++;
		报告圣遗物实际触发(装备组件, "受击减伤");
	}

	int 减免次数 = 1; // per fight
	double 减免倍率 = 0.5;

	FIELDS(PressedCopperEffect, EquipmentEffectResource, 减免次数, 减免倍率)

private:
	static void 撤回(Stats* 属性) {
		if (属性) 属性->移除伤害承受倍率来源(减免来源);
	}
	int _已减免 = 0;
};
DEFINE_FIELDS(PressedCopperEffect, field_range("减免次数", 1, 5), field_range("减免倍率", 0.1, 1))
}
