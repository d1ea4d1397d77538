#pragma once
#include "engine/core/record.h"
#include "engine/core/resource.h"
#include "engine/physics/area.h"

class PackedScene;

// One of the clips with which a weapon attacks, and how often it is chosen.
struct NormalAttackAnimationEntry {
	Id 动画名;
	double 权重 = 1;
	STRUCT_FIELDS(NormalAttackAnimationEntry, 动画名, 权重)
};

// A weapon in somebody's hand: the root of its scene, with its numbers. Its child, a 武器组件, makes it attack.
class 武器 : public Area {
public:
	double 基础伤害 = 1, 击退值 = 0, 暴击伤害倍率 = 2;
	double 攻击频率 = 0; // seconds added to the time between two attacks of the holder
	std::vector<NormalAttackAnimationEntry> 普通攻击动画配置;

	// --- Bows and staffs
	Res<PackedScene> 投射物场景, 箭矢尾迹场景;
	double 额外飞行速度 = 0, 额外抛物线高度 = 0;
	std::optional<double> 射击延迟, 近距离平射距离; // empty: the component's own settings are used
	Vec2 瞄准偏移;

	// Adds entries to the attack data of every hit.
	virtual void 补充武器攻击数据(Record& 攻击数据) const {}

	FIELDS(武器, Area, 基础伤害, 击退值, 暴击伤害倍率, 攻击频率, 普通攻击动画配置, 投射物场景, 箭矢尾迹场景,
	       额外飞行速度, 额外抛物线高度, 射击延迟, 近距离平射距离, 瞄准偏移)
};
