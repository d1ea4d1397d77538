/*
 * Heals the receivers one by one and announces each result. 受治疗者 chooses who they are, and apply
 * works out a base amount for each, passes it to 技能治疗 and announces the health really restored,
 * not the amount requested.
 */
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能治疗.h"

namespace {
enum class HealTarget : std::uint8_t { 施法者, 选中目标 };
ENUM_NAMES(HealTarget, 施法者, 选中目标)

// Heals the caster or the cast's targets.
class HealEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	HealTarget 治疗目标 = HealTarget::施法者;
	double 治疗量 = 10;
	double 最大生命治疗比例 = 0; // if above 0, it replaces 治疗量
	bool 应用于全部目标 = true;

	FIELDS(HealEffectData, SkillEffectData, 治疗目标, 治疗量, 最大生命治疗比例, 应用于全部目标)

private:
	std::vector<战斗者*> 受治疗者(const SkillContext& context) const;
};

DEFINE_FIELDS(HealEffectData, field_range("治疗量", 0, 999999), field_range("最大生命治疗比例", 0, 1))

std::vector<战斗者*> HealEffectData::受治疗者(const SkillContext& context) const {
	if (治疗目标 == HealTarget::选中目标) return context.获取效果目标列表(应用于全部目标);
	// Without a caster the list is empty, so apply does nothing.
	return context.caster ? std::vector{context.caster.get()} : std::vector<战斗者*>();
}

void HealEffectData::apply(SkillContext& context) const {
	for (战斗者* 角色 : 受治疗者(context)) {
		Stats* 属性 = 角色->属性节点.get();
		if (!属性) continue;
		// The share is taken from the receiver's own maximum health, not the caster's: at 0.1, a
		// target with 500 gets a base of 50.
		double 基础 = 最大生命治疗比例 > 0 ? 属性->最大血量 * 最大生命治疗比例 : 治疗量;
		宣告治疗(context, *角色, 技能治疗(context, *属性, 基础).实际恢复量);
	}
}
}
