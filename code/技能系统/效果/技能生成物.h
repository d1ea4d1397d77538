#pragma once
#include "code/技能系统/runtime/skill_context.h"

class PackedScene;

// What skills put into the battle to act on its own there. It is told who has made it once it stands in its place.
class 技能生成物 {
public:
	struct 配置 {
		Vec2 方向{1, 0};
		double 伤害 = 0, 速度 = 0, 生命周期 = 0; // 0 where its kind has none
	};
	virtual ~技能生成物() = default;
	virtual void setup(const SkillContext& context, const 配置& 新的) = 0;
};

// Among the fighters, where the caster stands, too. Null without a scene, or where it has no place in the world.
Node2D* 放入战场(const SkillContext& context, const Res<PackedScene>& 场景, Vec2 位置, double 角度 = 0);
