#pragma once
#include "code/战斗/hit_result.h"

class SkillContext;
class SkillData;
class Stats;
class 战斗者;

// Keys in the context of a heal by a skill, for listeners to heals.
namespace 治疗键 {
inline constexpr Key<const SkillData*> 技能{"技能"};
// The kind of heal; one of these is set to true.
inline constexpr Id 周期治疗 = "周期治疗", 击杀治疗 = "击杀治疗", 战吼到期治疗 = "战吼到期治疗";
}

// Heals somebody by 治疗量, multiplied by the cast's healing factor.
治疗结果 技能治疗(const SkillContext& context, Stats& 属性, double 治疗量, Id 哪一种 = {});

// Call this after a cast has healed somebody, even if no health was missing. Plays the sound, and reports the heal to
// the caster's core.
void 宣告治疗(const SkillContext& context, const 战斗者& 受治疗者, double 实际恢复量, Id source_system = {});
