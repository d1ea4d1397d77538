#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/物品/equip_node.h"

namespace {
// A skill that kills an enemy gives back a part of the energy that it has cost, once for each cast.
class MiracleNecklaceEffect : public EquipmentEffectResource {
public:
	double 恢复精力比例 = 0.8, 额外精力 = 0;

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "necklace_surge")
			恢复精力比例 = 1.5, 额外精力 = 0;
		else if (重铸标识 == "necklace_march")
			恢复精力比例 = 1, 额外精力 = 3;
		else
			return false;
		return true;
	}
	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		auto 技能 = 上下文.攻击数据->get(攻击键::技能数据);
		int 施法 = 上下文.攻击数据->get(攻击键::施法编号);
		if (!上下文.属性节点 || !技能 || 施法 <= 0 || 施法 == _最近返还施法) return;
		double 消耗 = 技能->获取精力消耗(技能等级(*上下文.持有者, *技能));
		if (消耗 <= 0) return;
		// If the hero's energy was full, nothing was given back. Then a later kill by the same cast may still give back
		// energy.
		if (上下文.属性节点->恢复精力(消耗 * 恢复精力比例 + 额外精力) <= 0) return;
		_最近返还施法 = 施法;
		报告圣遗物实际触发(装备组件, "技能回精");
	}

	FIELDS(MiracleNecklaceEffect, EquipmentEffectResource, 恢复精力比例, 额外精力)

private:
	static int 技能等级(const Node& 持有者, const SkillData& 技能) {
		auto 释放器 = 持有者.child<SkillCaster>("SkillCaster");
		return std::max(释放器 ? 释放器->获取技能等级(技能.获取skill_id()) : 1, 1);
	}

	int _最近返还施法 = 0;
};

DEFINE_FIELDS(MiracleNecklaceEffect, field_range("恢复精力比例", 0, 5), field_range("额外精力", 0, 99))
}
