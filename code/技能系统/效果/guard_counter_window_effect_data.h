#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"

// The name under which effects at the end of a guard window find the stopped damage in the context.
inline constexpr Id 拦截伤害键 = "guard_counter_accumulated_damage";

// Makes the caster invulnerable until the clip of his cast ends. Then 结束效果列表 is applied, with the sum of the
// stopped damage in the context. 防守反击窗口 does the work.
class GuardCounterWindowEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }
	void resolve_counter(const SkillContext& context, double 拦截伤害) const;
	Id build_immunity_source_id(const SkillContext& context) const;

	Res<TargetRuleData> 结束目标规则; // null: the skill's own rule
	std::vector<Res<SkillEffectData>> 结束效果列表;
	std::vector<Res<SkillVfxData>> 结束表现列表, 开始表现列表;
	double 开始表现延迟 = 0;
	// The window closes when the clip ends. If this number is above 0, the window also closes by itself, this many
	// seconds before 武器技能动画::最长等待 has passed.
	double 提前完成时间 = 0;
	Id 累计伤害键 = 拦截伤害键, 免伤来源前缀 = "guard_counter";

	FIELDS(GuardCounterWindowEffectData, SkillEffectData, 结束目标规则, 结束效果列表, 结束表现列表, 开始表现列表,
	       开始表现延迟, 提前完成时间, 累计伤害键, 免伤来源前缀)
};
