#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/target_rule_data.h"

// Target rules of the ranger that choose anew for each arrow of a cast.
class RangerArrowTargetRule : public TargetRuleData {
public:
	// The target of the next arrow; null: none. `上箭目标` is the target of the arrow before, if there was any.
	virtual 战斗者* 获取本箭目标(战斗者& caster, const 弓技能快照& 快照, const Ref<战斗者>& 上箭目标) const = 0;
	// The target of an extra arrow beside the one at 主目标; null if there is no other enemy.
	virtual 战斗者* 获取副箭目标(战斗者& caster, const 战斗者& 主目标) const { return nullptr; }

	FIELDS(RangerArrowTargetRule, TargetRuleData)
};
