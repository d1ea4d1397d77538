#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"

// What a guard window has stopped so far, for the effects that end it.
inline constexpr Id 拦截伤害键 = "guard_counter_accumulated_damage";

// Nothing can hurt the caster until the clip of his cast ends; then the finish effects strike with all that was
// stopped. The window itself is 防守反击窗口.
class GuardCounterWindowEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }
	void resolve_counter(const SkillContext& context, double 拦截伤害) const;
	Id build_immunity_source_id(const SkillContext& context) const;

	Res<TargetRuleData> 结束目标规则; // without one, the skill's own
	std::vector<Res<SkillEffectData>> 结束效果列表;
	std::vector<Res<SkillVfxData>> 结束表现列表, 开始表现列表;
	double 开始表现延迟 = 0;
	double 提前完成时间 = 0; // so much before the caster would give up waiting for the clip; 0: at the clip's end
	Id 累计伤害键 = 拦截伤害键, 免伤来源前缀 = "guard_counter";

	FIELDS(GuardCounterWindowEffectData, SkillEffectData, 结束目标规则, 结束效果列表, 结束表现列表, 开始表现列表,
	       开始表现延迟, 提前完成时间, 累计伤害键, 免伤来源前缀)
};
