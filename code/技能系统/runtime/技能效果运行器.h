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
	// The cast once more at whom the rule finds, from where and how the caster stood then.
	SkillContext 原处(const TargetRuleData* 规则) const;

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

// Gives its caster something for a while, under a source that has its name. There is one for each source: a further
// cast finds it and begins it anew.
class 限时加成 : public 技能效果运行器 {
public:
	template <class T> static T& 取得(const SkillContext& context, Id 来源) {
		if (auto 已有 = context.caster->child<T>(来源)) return *已有;
		auto 新的 = std::make_unique<T>(context);
		新的->set_name(来源);
		return context.caster->add(std::move(新的));
	}
	void exit() override { 结束(false); }

protected:
	using 技能效果运行器::技能效果运行器;
	void 持续(double 秒数) { _剩余时间 = 秒数, _进行中 = true; }
	double 剩余时间() const { return _剩余时间; }
	// Takes it back, once: by the time this leaves the tree, another one may hold the source. It has run out, or he has
	// died or is gone.
	virtual void 收回(Stats& 属性, bool 到期) = 0;
	void 运行(double delta) final;

private:
	bool 施法者仍在() const final;
	void 结束(bool 到期);
	double _剩余时间 = 0;
	bool _进行中 = false;
};
