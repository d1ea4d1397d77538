#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/target_rule_data.h"

// Rules of the ranger that choose for each arrow of a cast anew.
class RangerArrowTargetRule : public TargetRuleData {
public:
	// Whom the next arrow is for; null: nobody. The arrow before it was for another one, or for nobody yet.
	virtual 战斗者* 获取本箭目标(战斗者& caster, const 弓技能快照& 快照, const Ref<战斗者>& 上箭目标) const = 0;
	// For a second arrow beside one that is for somebody; null where there is no other.
	virtual 战斗者* 获取副箭目标(战斗者& caster, const 战斗者& 主目标) const { return nullptr; }

	FIELDS(RangerArrowTargetRule, TargetRuleData)
};
