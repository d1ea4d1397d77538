#pragma once
#include "code/技能系统/skill_vfx_data.h"
#include "engine/tree/node.h"

// Brings everything on screen that is to be seen of skills and cores: builds the scene that the data name, puts it
// where they want it, and hands it the cast. It keeps nothing: from then on the effect belongs to the tree, and leaves
// by itself or at the end of its lifetime.
class VfxSpawner : public Node, public 特效生成器 {
public:
	Node2D* spawn_vfx(const SkillVfxData& 表现, const SkillContext& context) override;
	FIELDS(VfxSpawner, Node)
};
