#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class SkillContext;
class 战斗者;

// One thing that a skill does when it is cast. All heroes share it and it never changes: what one cast has to remember
// lies in its context, and what lasts beyond the call is a node below the caster (技能效果运行器) with a copy of the
// context. A kind of effect is one .cpp in 效果/.
//
// The effects of a skill run in the order of its list on the same context, so each sees how the hits before it ended.
class SkillEffectData : public Resource {
public:
	virtual void apply(SkillContext& context) const {}
	// What stands against a cast at this moment. It is asked before he pays, and the player is told the message.
	virtual 操作结果 检查施放条件(const 战斗者& 施法者) const { return {}; }
	// Does it help where the skill finds nobody? It guards him, or strikes later or farther away.
	virtual bool 无人也有用() const { return false; }

	FIELDS(SkillEffectData, Resource)
};

// For who goes on with an effect after the call.
template <class T> Res<T> 持有(const T& 效果) { return Res<T>(const_cast<T*>(&效果)); }

// Of a table by levels: the first number is for level 1, the last one for all further ones.
double 按等级(std::span<const double> 数值表, int 技能等级, double 默认值 = 0);

// In their order.
void 应用效果(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& context);
