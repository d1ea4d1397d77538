#pragma once

class SkillContext;
class SkillVfxData;

// What a scene can offer at its root if it is shown for a skill and wants to know of the cast.
class 技能特效 {
public:
	virtual ~技能特效() = default;
	// Called once, when it has got its place and before it is first seen; the caster is there. It may take another
	// place, and leave at once when the cast has nothing to show.
	virtual void setup_skill_vfx(const SkillVfxData& 表现, const SkillContext& context) = 0;
};
