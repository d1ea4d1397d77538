/*
 * Rolls a chance on each kill and restores energy if the roll succeeds.
 */
#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
// A kill sometimes gives the wearer some energy.
class SoulDevouringAxeEffect : public EquipmentEffectResource {
public:
	double 击杀触发概率 = 5; // percent
	int 精力恢复量 = 1;

	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		Stats* 属性 = 上下文.属性节点;
		// The field holds percent, but chance() takes a fraction: 5 becomes 0.05.
		if (!属性 || !装备组件.tree()->random().chance(击杀触发概率 / 100)) return;
		// With full energy nothing is gained, so nothing is reported.
		if (属性->恢复精力(精力恢复量) > 0) 报告装备实际触发(装备组件, "击杀回精");
	}

	FIELDS(SoulDevouringAxeEffect, EquipmentEffectResource, 击杀触发概率, 精力恢复量)
};

DEFINE_FIELDS(SoulDevouringAxeEffect, field_range("击杀触发概率", 0, 100), field_range("精力恢复量", 1, 10))
}
