#pragma once
#include "engine/core/record.h"

class SkillData;

// What a hit says about the skill that it comes from. A kind of effect that marks hits for itself alone declares its
// key in its own file.
namespace 攻击键 {
inline constexpr Key<const SkillData*> 技能数据{"技能数据"};
inline constexpr Key<int> 技能等级{"技能等级"};     // 1 where it is missing
inline constexpr Key<int> 技能槽索引{"技能槽索引"}; // −1 for what stands in none
inline constexpr Key<int> 施法编号{"施法编号"};     // of this one use of the skill, from 1
inline constexpr Key<double> 实际精力消耗{"实际精力消耗"}, 实际生命消耗{"实际生命消耗"}; // that the cast has paid

inline constexpr Key<bool> 游侠技能箭{"游侠技能箭"}; // it is an arrow of one of the ranger's skills …
inline constexpr Key<int> 段号{"段号"};              // … and this one of its cast, from 1

inline constexpr Key<bool> 阻断被动触发{"阻断被动触发"}; // passives neither change it nor hear of it
inline constexpr Key<bool> 禁止核心充能{"禁止核心充能"};

// --- Factors that count once for each attack, however often it is asked for them
inline constexpr Key<bool> 已应用造成伤害倍率{"已应用造成伤害倍率"};
inline constexpr Key<bool> 已应用回声伤害倍率{"已应用回声伤害倍率"};
inline constexpr Key<bool> 已应用奇迹技能倍率{"已应用奇迹技能倍率"};
inline constexpr Key<bool> 已应用游侠直接倍率{"已应用游侠直接倍率"};
inline constexpr Key<bool> 游侠排除直接倍率{"游侠排除直接倍率"}; // the ranger's factors don't concern it
inline constexpr Key<Id> 职业倍率来源{"职业倍率来源"};           // the last of them that has changed it
}
