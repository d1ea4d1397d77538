#pragma once
#include "engine/core/record.h"

class SkillData;

// What a hit says about the skill that it comes from.
namespace 攻击键 {
inline constexpr Key<const SkillData*> 技能数据{"技能数据"};
inline constexpr Key<int> 技能等级{"技能等级"};          // 1 where it is missing
inline constexpr Key<int> 施法编号{"施法编号"};          // of this one use of the skill
inline constexpr Key<bool> 阻断被动触发{"阻断被动触发"}; // it starts no passive skills
}
