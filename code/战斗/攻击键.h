#pragma once
#include "engine/core/record.h"

class Node;
class Stats;

// The entries of a hit's attack data. The attacker writes them, and everybody who takes part in the hit can read them.
// These are the ones that every fight needs; a subsystem that needs more declares its keys in its own header. A missing
// bool means false.
namespace 攻击键 {
inline constexpr Key<Ref<Node>> 攻击者{"攻击者"};
inline constexpr Key<Ref<Stats>> 攻击者属性{"攻击者属性"}; // has the chances of critical hits and armour breaks
inline constexpr Key<Id> 攻击类型{"攻击类型"};             // "近战", "远程", "技能", …
inline constexpr Key<Id> 来源系统{"来源系统"};             // the system that made the attack, one of 攻击来源

// --- Damage
inline constexpr Key<double> 基础伤害{"基础伤害"};
inline constexpr Key<double> 暴击伤害倍率{"暴击伤害倍率"}; // default: 2
inline constexpr Key<double> 暴击率加成{"暴击率加成"};     // percent points
inline constexpr Key<double> 破甲率加成{"破甲率加成"};     // 0 to 1
// if 0 or more, replaces the damage that is left after defence
inline constexpr Key<double> 固定最终伤害{"固定最终伤害"};
inline constexpr Key<bool> 是否真实伤害{"是否真实伤害"}; // no dodge, parry, critical hit or defence
inline constexpr Key<bool> 忽略防御{"忽略防御"};
inline constexpr Key<bool> 忽略护甲{"忽略护甲"};
inline constexpr Key<bool> 忽略闪避{"忽略闪避"};
inline constexpr Key<bool> 忽略招架{"忽略招架"};
inline constexpr Key<bool> 忽略无敌{"忽略无敌"};
inline constexpr Key<bool> 强制暴击{"强制暴击"};
inline constexpr Key<bool> 禁止暴击{"禁止暴击"};
inline constexpr Key<bool> 不触发无敌帧{"不触发无敌帧"};
inline constexpr Key<bool> 忽略伤害承受倍率{"忽略伤害承受倍率"};
inline constexpr Key<bool> 忽略最终伤害倍率{"忽略最终伤害倍率"};
inline constexpr Key<bool> 忽略完全免伤{"忽略完全免伤"};
inline constexpr Key<bool> 远程投掷物伤害{"远程投掷物伤害"}; // hits enemies even while they are invincible

// --- Steps of a hit to skip
inline constexpr Key<bool> 跳过攻击前修改{"跳过攻击前修改"};
inline constexpr Key<bool> 跳过承伤装备特效{"跳过承伤装备特效"};
inline constexpr Key<bool> 跳过攻击者命中通知{"跳过攻击者命中通知"};
inline constexpr Key<bool> 跳过装备任意伤害特效{"跳过装备任意伤害特效"};
inline constexpr Key<bool> 跳过装备命中特效{"跳过装备命中特效"};
inline constexpr Key<bool> 跳过攻击冷却暂停{"跳过攻击冷却暂停"};
inline constexpr Key<bool> 跳过受击反馈{"跳过受击反馈"}; // has no effect if the hit kills
inline constexpr Key<bool> 跳过受击音效{"跳过受击音效"};
inline constexpr Key<Id> 命中音效标识{"命中音效标识"}; // replaces the sound of the target's material

// --- Knockback: by speed, or over an exact distance
inline constexpr Key<double> 击退值{"击退值"};     // px/s
inline constexpr Key<double> 击退方向{"击退方向"}; // below 0: to the left
inline constexpr Key<bool> 使用定距击退{"使用定距击退"};
inline constexpr Key<double> 击退距离{"击退距离"};         // px
inline constexpr Key<double> 击退弹起倍率{"击退弹起倍率"}; // default: 1
inline constexpr Key<bool> 强制击退反馈{"强制击退反馈"};   // knocks back even if the hit did no damage
inline constexpr Key<bool> 死亡沿用技能击退{"死亡沿用技能击退"};

// --- The swing of a normal attack that has hit
inline constexpr Key<int> 本轮连击序号{"本轮连击序号"}; // the first swing is 1
inline constexpr Key<int> 本轮连击上限{"本轮连击上限"};
inline constexpr Key<bool> 是否连击末击{"是否连击末击"};
inline constexpr Key<bool> 是否连招攻击{"是否连招攻击"};
}

namespace 攻击来源 {
inline constexpr Id 普攻 = "normal_attack", 核心 = "core", 游侠技能 = "ranger_skill";
}
