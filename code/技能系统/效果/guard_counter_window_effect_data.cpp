/*
 * Opens a guard window on the caster's skill and later turns the stopped damage into a counter.
 * apply hands the context and this effect to the skill, then shows the opening visuals, at once or
 * after a delay. resolve_counter picks new targets, writes the damage sum into a new context and
 * passes it to the closing effects.
 */
#include "code/技能系统/效果/guard_counter_window_effect_data.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "engine/time/timeline.h"

DEFINE_FIELDS(GuardCounterWindowEffectData, field_range("开始表现延迟", 0, 2), field_range("提前完成时间", 0, 2))

void GuardCounterWindowEffectData::apply(SkillContext& context) const {
	auto 技能 = context.释放器();
	if (!技能) return;
	技能->开始防守反击窗口(context, 持有(*this));
	auto 表现 = [自己 = 持有(*this), 技能, context] { 生成表现(*技能, 自己->开始表现列表, context); };
	if (开始表现延迟 > 0)
		after(*技能, 开始表现延迟, 表现);
	else
		表现();
}

Id GuardCounterWindowEffectData::build_immunity_source_id(const SkillContext& context) const {
	return Id(免伤来源前缀.str() + ":" + std::to_string(context.effect_data.cast_uid));
}

void GuardCounterWindowEffectData::resolve_counter(const SkillContext& context, double 拦截伤害) const {
	if (!context.caster) return;
	auto 规则 = context.选用规则(结束目标规则.get());
	// With no rule the target list is empty, yet the closing effects are still applied.
	auto 反击 = context.新目标(规则 ? 规则->find_targets(*context.caster) : std::vector<战斗者*>());
	反击.effect_data.数值.set_number(累计伤害键, std::max(拦截伤害, 0.0));
	应用效果(结束效果列表, 反击);
	// Checked again because the effects just applied may have removed the caster.
	if (!context.caster) return;
	生成表现(*context.caster, 结束表现列表, 反击);
	if (auto 技能 = context.释放器()) 技能->通知技能效果命中(反击);
}
