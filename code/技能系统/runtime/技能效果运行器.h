#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class SkillCaster;

// What a skill goes on doing after the call: a node below the caster, made by its effect with a copy of the context.
//
//     context.caster->add(std::make_unique<周期治疗>(context, …));
//
// It works in fixed steps, stands still while the hero's skills are paused, and frees itself when it is done or the
// caster is gone. It begins in ready(), where it may already strike, and what it has changed it takes back in exit().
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
	virtual bool 施法者仍在() const { return context.caster.alive(); }

	// Takes a step off what is left; answers whether that has run out.
	static bool 倒数(double& 剩余, double delta);
	// An effect's own rule, or where it has none, that of its skill.
	const Res<TargetRuleData>& 选用规则(const Res<TargetRuleData>& 自己的) const {
		return 自己的 || !context.skill_data ? 自己的 : context.skill_data->目标规则;
	}
	// The cast once more at whom the rule finds, from where and how the caster stood then.
	SkillContext 原处(const Res<TargetRuleData>& 规则) const;

	SkillContext context;
};

// Does its work once, after a while: in the next step at the earliest.
class 延迟运行器 : public 技能效果运行器 {
public:
	延迟运行器(const SkillContext& context, double 延迟) : 技能效果运行器(context), _剩余延迟(延迟) {}

protected:
	virtual void 到时() = 0;

private:
	void 运行(double delta) final;
	double _剩余延迟;
};
