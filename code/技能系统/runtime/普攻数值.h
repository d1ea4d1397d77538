#pragma once
#include "engine/std.h"

class 战斗者;

// What a normal attack of his comes to at this moment: many skills deal a multiple of it.
struct 普攻数值 {
	double 基础伤害 = 0; // with what effects add to his weapon
	double 暴击伤害倍率 = 2;
};
std::optional<普攻数值> 获取普攻数值(const 战斗者& 角色); // nothing without a weapon
double 获取普攻伤害(const 战斗者& 角色);                  // 0 without one
