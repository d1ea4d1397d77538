#pragma once
#include "engine/core/record.h"

class SkillData;

// Attack data about the skill that deals the hit. Keys that only one kind of effect uses are declared in that effect's
// file.
namespace 攻击键 {
inline constexpr Key<const SkillData*> 技能数据{"技能数据"};
inline constexpr Key<int> 技能等级{"技能等级"};     // 1 if missing
inline constexpr Key<int> 技能槽索引{"技能槽索引"}; // −1: the skill is in no slot
inline constexpr Key<int> 施法编号{"施法编号"};     // the id of the cast, from 1
inline constexpr Key<double> 实际精力消耗{"实际精力消耗"}, 实际生命消耗{"实际生命消耗"}; // paid for this cast

inline constexpr Key<bool> 游侠技能箭{"游侠技能箭"}; // the hit is by an arrow of one of the ranger's skills …
inline constexpr Key<int> 段号{"段号"};              // … the arrow's number within its cast, from 1

inline constexpr Key<bool> 阻断被动触发{"阻断被动触发"}; // passives neither change this hit nor react to it
inline constexpr Key<bool> 禁止核心充能{"禁止核心充能"};

// --- Set once a factor has been applied, so that no attack gets it twice
inline constexpr Key<bool> 已应用造成伤害倍率{"已应用造成伤害倍率"};
inline constexpr Key<bool> 已应用回声伤害倍率{"已应用回声伤害倍率"};
inline constexpr Key<bool> 已应用奇迹技能倍率{"已应用奇迹技能倍率"};
inline constexpr Key<bool> 已应用游侠直接倍率{"已应用游侠直接倍率"};
inline constexpr Key<bool> 游侠排除直接倍率{"游侠排除直接倍率"}; // the ranger's damage factors don't apply
// The id of the ranger's damage factor that changed this hit; if several did, the last one's.
inline constexpr Key<Id> 职业倍率来源{"职业倍率来源"};
}
