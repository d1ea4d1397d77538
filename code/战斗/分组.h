#pragma once
#include "engine/core/id.h"

// The groups of the fighters in a battle.
namespace 分组 {
inline constexpr Id 主角色 = "主角色", 敌人 = "敌人";
inline constexpr Id 我方召唤单位 = "我方召唤单位"; // summoned allies of the heroes
// Enemies in this group are drawn in front of the others, such as a boss in front of those he has summoned.
inline constexpr Id 站在同伴前 = "站在同伴前";
}
