#pragma once
#include "code/技能系统/runtime/skill_context.h"

class PackedScene;

// The interface of projectiles, hit areas and helpers that skills put into the battle. `setup` is called after the node
// has been placed.
class 技能生成物 {
public:
	struct 配置 {
		Vec2 方向{1, 0};
		double 伤害 = 0, 速度 = 0, 生命周期 = 0; // 0 if this kind has no use for it
	};
	virtual ~技能生成物() = default;
	virtual void setup(const SkillContext& context, const 配置& 新的) = 0;
};

// Makes the scene and adds it to the caster's parent. Null if there is no scene or no parent.
Node2D* 放入战场(const SkillContext& context, const Res<PackedScene>& 场景, Vec2 位置, double 角度 = 0);
