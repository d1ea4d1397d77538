#pragma once
#include "engine/core/math.h"

// Numbers and words that fly off those who are hit; places are its own coordinates. A battle's world has one as the
// child "伤害跳字容器", and the singleton stands in for it elsewhere.
class 跳字显示 {
public:
	virtual ~跳字显示() = default;
	virtual void create_hit_effect(int damage, Vec2 position, bool is_critical = false,
	                               bool is_armor_piercing = false) = 0;
	virtual void create_miss_effect(Vec2 position) = 0;
	virtual void create_招架_effect(int damage, Vec2 position) = 0;
	virtual void create_铁皮_effect(int damage, Vec2 position) = 0;
	virtual void create_heal_effect(int heal, Vec2 position) = 0;
	virtual void create_exp_effect(int amount, Vec2 position) = 0;
};
