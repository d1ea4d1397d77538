/*
 * Rolls a chance after an effective hit by a weapon attack and puts a timed status on the target.
 * The report follows only if adding the status succeeded.
 */
#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/战斗者.h"
#include "code/物品/equip_node.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
// A normal attack that hurts an enemy may also stun this enemy.
class StormHammerRelicEffect : public EquipmentEffectResource {
	Res<StatusData> 晕眩状态;
	double 触发概率 = 25; // percent
	double 晕眩秒数 = 1;

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		Stats* 属性 = 查找属性(上下文.目标节点);
		// The hit itself may have killed the target; a dead one gets no status and costs no roll.
		if (!是否武器攻击(*上下文.攻击数据) || !属性 || !属性->是否存活()) return;
		if (!装备组件.tree()->random().chance(触发概率 / 100)) return;
		if (属性->添加状态(晕眩状态, 晕眩秒数, 上下文.持有者)) 报告圣遗物实际触发(装备组件, "风暴晕眩");
	}

	bool 应用重铸(Id 重铸标识) override {
		// Each reforge changes one value: storm_gale keeps 1 second, storm_thunder keeps 25
		// percent.
		if (重铸标识 == "storm_gale")
			触发概率 = 40;
		else if (重铸标识 == "storm_thunder")
			晕眩秒数 = 1.5;
		else
			return false;
		return true;
	}

	FIELDS(StormHammerRelicEffect, EquipmentEffectResource, 晕眩状态, 触发概率, 晕眩秒数)
};

DEFINE_FIELDS(StormHammerRelicEffect, field_range("触发概率", 0, 100), field_range("晕眩秒数", 0, 30))
}
