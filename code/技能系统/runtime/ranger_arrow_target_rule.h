#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/target_rule_data.h"

// Base of the ranger's target rules that choose a new target for each arrow of a cast.
class RangerArrowTargetRule : public TargetRuleData {
public:
	// The target of the next arrow, or null. `上箭目标` is the target of the previous arrow, or null.
	virtual 战斗者* 获取本箭目标(战斗者& caster, const 弓技能快照& 快照, const Ref<战斗者>& 上箭目标) const = 0;
	// The target of a second arrow, shot together with the arrow at 主目标. Null if there is no other enemy.
	virtual 战斗者* 获取副箭目标(战斗者& caster, const 战斗者& 主目标) const { return nullptr; }

	FIELDS(RangerArrowTargetRule, TargetRuleData)
};
