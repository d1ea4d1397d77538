#pragma once
#include "code/战斗/hit_result.h"

class SkillContext;
class SkillData;
class Stats;
class 战斗者;

// What those who listen to heals find in their context.
namespace 治疗键 {
inline constexpr Key<const SkillData*> 技能{"技能"};
// Switches: which of its heals it was.
inline constexpr Id 周期治疗 = "周期治疗", 击杀治疗 = "击杀治疗", 战吼到期治疗 = "战吼到期治疗";
}

// A skill heals somebody: so much, times what the cast's healing is worth.
治疗结果 技能治疗(const SkillContext& context, Stats& 属性, double 治疗量, Id 哪一种 = {});

// A cast has healed him at once: that is heard, also when he had lost nothing, and the caster's core learns of it.
void 宣告治疗(const SkillContext& context, const 战斗者& 受治疗者, double 实际恢复量, Id source_system = {});
