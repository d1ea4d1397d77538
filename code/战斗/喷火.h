#pragma once
#include "engine/core/fields.h"
#include "engine/core/resource.h"

class PackedScene;
class StatusData;
class 敌人;

// The settings of a breath of fire. An enemy who breathes fire includes them among his own fields by mixed_in_fields.
struct 喷火字段 {
	double 喷火冷却 = 2, 喷火动作时间 = 0.46;
	double 喷火伤害 = 12, 喷火击退值 = 90;
	double 喷火长度 = 118, 喷火半高 = 22; // px in the world
	Vec2 喷火口偏移{17, -21};             // from the enemy's position, in his own coordinates
	Res<PackedScene> 喷火特效场景;
	Res<StatusData> 灼烧状态;

	STRUCT_FIELDS(喷火字段, 喷火冷却, 喷火动作时间, 喷火伤害, 喷火击退值, 喷火长度, 喷火半高, 喷火口偏移, 喷火特效场景,
	              灼烧状态)
};

// What may differ from one breath to the next.
struct 一口火 {
	double 朝向 = 1;
	double 伤害 = 0;
	double 灼烧时间 = 3;
	std::uint32_t 攻击遮罩 = 0;
};

// Breathes fire now: everybody in the rectangle before the mouth is hit once, and burns if the hit has hurt him.
void 喷火(敌人& 自己, const 喷火字段& 设置, const 一口火& 火);
