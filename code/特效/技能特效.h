#pragma once

class SkillContext;
class SkillVfxData;

// The interface of effect scenes that need data of the cast; the scene's root implements it.
class 技能特效 {
public:
	virtual ~技能特效() = default;
	// Called once, after the effect has been placed and before it is drawn; the caster exists. The effect may move
	// itself, or free itself if it has nothing to show.
	virtual void setup_skill_vfx(const SkillVfxData& 表现, const SkillContext& context) = 0;
};
