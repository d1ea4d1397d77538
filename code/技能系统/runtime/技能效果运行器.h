#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class SkillCaster;

// What a skill goes on doing after the call: a node below the caster, made by its effect with a copy of the context.
//
//     context.caster->add(std::make_unique<周期治疗>(context, …));
//
// It works in fixed steps, stands still while the hero's skills are paused, and frees itself when it is done. It begins
// in enter(), where it may already strike, and what it has changed it takes back in exit().
class 技能效果运行器 : public Node {
public:
	explicit 技能效果运行器(const SkillContext& context) : context(context) {}

	void fixed(double delta) final;

protected:
	virtual void 运行(double delta) = 0;
	virtual void 暂停中(double delta) {} // for those whom a pause ends, or doesn't stop
	// Applies the effects and tells the passives; the context is one made by 新目标.
	void 施加(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& 之后);
	SkillCaster* 释放器() const;

	SkillContext context;
};
