#pragma once
#include "engine/std.h"

class 战斗者;

// Damage of a fighter's normal attack at this moment: many skills deal a multiple of it.
struct 普攻数值 {
	double 基础伤害 = 0; // with all bonuses to the weapon's damage
	double 暴击伤害倍率 = 2;
};
std::optional<普攻数值> 获取普攻数值(const 战斗者& 角色); // empty without a weapon
double 获取普攻伤害(const 战斗者& 角色);                  // 0 without a weapon
