#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/stats.h"
#include "code/物品/equipment_effect_resource.h"

// Heals the wearer by a percentage of the damage just dealt. Returns how much health the wearer has gained.
inline double 吸血(const 装备效果上下文& 上下文, double 百分比, bool 满血时不再恢复) {
	Stats* 属性 = 上下文.属性节点;
	if (!属性 || !属性->是否存活() || (满血时不再恢复 && 属性->血量是否已满())) return 0;
	return 属性->恢复血量(上下文.结算结果->最终伤害 * 百分比 / 100);
}
