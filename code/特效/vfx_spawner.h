#pragma once
#include "code/技能系统/skill_vfx_data.h"
#include "engine/tree/node.h"

// Shows the effects of skills and cores: builds the scene named in SkillVfxData, places it and gives it the context.
// The scene frees itself, or is freed after its lifetime.
class VfxSpawner : public Node, public 特效生成器 {
public:
	Node2D* spawn_vfx(const SkillVfxData& 表现, const SkillContext& context) override;
	FIELDS(VfxSpawner, Node)
};
