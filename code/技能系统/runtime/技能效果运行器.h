#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class SkillCaster;

// Base of effects that go on after SkillEffectData::apply has returned: a node below the caster, with a copy of the
// context.
//
//     context.caster->add(std::make_unique<周期治疗>(context, …));
//
// It works in fixed steps, pauses with the hero's skills, and frees itself when it is done or the caster is gone. It
// starts in ready(), where it may already strike, and undoes its changes in exit().
class 技能效果运行器 : public Node {
public:
	explicit 技能效果运行器(const SkillContext& context) : context(context) {}

	void fixed(double delta) final;

protected:
	virtual void 运行(double delta) = 0;
	virtual void 暂停中(double delta) {} // called instead of 运行 while the hero's skills are paused
	// Applies the effects and tells the passives. Make `之后` with 新目标.
	void 施加(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& 之后);
	SkillCaster* 释放器() const;
	virtual bool 施法者仍在() const { return context.caster.alive(); }

	// Subtracts a step from the remaining time; true when that has run out.
	static bool 倒数(double& 剩余, double delta);
	// A new context for the same cast. Its targets are the fighters whom the rule finds now, from the place where the
	// caster stood when he cast.
	SkillContext 原处(const TargetRuleData* 规则) const;

	SkillContext context;
};

// Calls 到时 once after a delay in seconds, in the next step at the earliest.
class 延迟运行器 : public 技能效果运行器 {
public:
	延迟运行器(const SkillContext& context, double 延迟) : 技能效果运行器(context), _剩余延迟(延迟) {}

protected:
	virtual void 到时() = 0;

private:
	void 运行(double delta) final;
	double _剩余延迟;
};

// Gives the caster a bonus for a while, under the id 来源. There is one runner for each source: another cast gets the
// same runner from 取得 and restarts its time.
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
	// Removes the bonus. 到期 is true if the time has run out, and false if the caster has died or is gone. This
	// function is called only once, because a new runner may soon use the same source.
	virtual void 收回(Stats& 属性, bool 到期) = 0;
	void 运行(double delta) final;

private:
	bool 施法者仍在() const final;
	void 结束(bool 到期);
	double _剩余时间 = 0;
	bool _进行中 = false;
};
