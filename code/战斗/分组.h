#pragma once
#include "engine/core/id.h"

// The groups by which heroes and enemies are found in a battle, and told from each other.
namespace 分组 {
inline constexpr Id 主角色 = "主角色", 敌人 = "敌人";
inline constexpr Id 我方召唤单位 = "我方召唤单位"; // they fight beside the heroes
// These are drawn in front of other enemies, such as a boss among those he has summoned.
inline constexpr Id 站在同伴前 = "站在同伴前";
}
