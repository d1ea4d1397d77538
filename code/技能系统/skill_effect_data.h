#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class SkillContext;
class 战斗者;

// One thing that a skill does when it is cast. All heroes share this object, and it never changes: data of a single
// cast are in its context. An effect that lasts longer than the call adds a node to the caster (技能效果运行器) with a
// copy of the context. A kind of effect is one .cpp in 效果/.
//
// The effects of a skill run in the order of its list and share the context, so each effect sees the results of earlier
// hits.
class SkillEffectData : public Resource {
public:
	virtual void apply(SkillContext& context) const {}
	// Fails if the caster can't cast the skill now, or no longer could once he has paid 生命价格, a price in health.
	// The player sees the message.
	virtual 操作结果 检查施放条件(const 战斗者& 施法者, double 生命价格) const { return {}; }
	// True if the effect is useful without a target: it protects the caster, or strikes later or farther away.
	virtual bool 无人也有用() const { return false; }

	FIELDS(SkillEffectData, Resource)
};

// Returns a Res that keeps the effect alive, for nodes that need it after `apply` has returned.
template <class T> Res<T> 持有(const T& 效果) { return Res<T>(const_cast<T*>(&效果)); }

// The number for a level: the table begins with level 1, and its last number is for all higher levels.
double 按等级(std::span<const double> 数值表, int 技能等级, double 默认值 = 0);

// Applies the effects in the order of the list.
void 应用效果(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& context);
