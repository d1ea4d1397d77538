#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/永久货币敌人.h"
#include "code/物品/equip_node.h"

namespace {
// The id under which an enemy's lost defence is stored. It is the same for all heroes: when one of them takes his relic
// off, the enemies also get back what the others have cut.
constexpr Id 防御削减来源 = "horse_cutter_defense_cut";

// Each normal attack that hurts an enemy removes a share of the enemy's remaining defence.
class HorseCutterRelicEffect : public EquipmentEffectResource {
	double 普通敌人削减比例 = 0.1, Boss削减比例 = 0.05;
	double 触发反馈冷却秒数 = 1;

	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (!是否普通攻击(*上下文.攻击数据)) return;
		Stats* 属性 = 查找属性(上下文.目标节点);
		double 比例 = 是Boss(*上下文.目标节点) ? Boss削减比例 : 普通敌人削减比例;
		if (!属性 || 比例 <= 0) return;
		属性->设置防御倍率来源(防御削减来源, 属性->获取防御倍率来源(防御削减来源) * (1 - 比例));
		double 现在 = 装备组件.tree()->game_time();
		if (现在 < _下次反馈) return;
		_下次反馈 = 现在 + 触发反馈冷却秒数;
		报告圣遗物实际触发(装备组件, "斩马削防");
	}
	static bool 是Boss(const Node& 目标) {
		auto 敌人 = dynamic_cast<const 永久货币敌人*>(&目标);
		return 敌人 && 敌人->是Boss();
	}

	void 卸下时失效(EquipNode& 装备组件) override {
		_下次反馈 = 0;
		for (战斗者& 敌人 : 在场敌人(*装备组件.tree()))
			if (敌人.属性节点) 敌人.属性节点->移除防御倍率来源(防御削减来源);
	}

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "cutter_deep")
			普通敌人削减比例 = 0.15;
		else if (重铸标识 == "cutter_giant")
			Boss削减比例 = 0.1;
		else
			return false;
		return true;
	}

	FIELDS(HorseCutterRelicEffect, EquipmentEffectResource, 普通敌人削减比例, Boss削减比例, 触发反馈冷却秒数)

	double _下次反馈 = 0; // game time from which the relic may be reported again
};

DEFINE_FIELDS(HorseCutterRelicEffect, field_range("普通敌人削减比例", 0, 1), field_range("Boss削减比例", 0, 1),
              field_range("触发反馈冷却秒数", 0, 500))
}
