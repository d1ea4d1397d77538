/*
 * Steps effects that last beyond the moment of the cast: each fixed step first checks the caster,
 * then calls 运行, or 暂停中 during a pause. Delayed and timed runners count down in 运行 and free
 * themselves at the end.
 */
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/target_rule_data.h"
#include "engine/time/timeline.h"

void 技能效果运行器::fixed(double delta) {
	if (freeing()) return;
	if (!施法者仍在()) return free_later();
	auto 技能 = 释放器();
	技能 && 技能->技能运行是否暂停() ? 暂停中(delta) : 运行(delta);
}

void 技能效果运行器::施加(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& 之后) {
	应用效果(效果列表, 之后);
	if (auto 技能 = 释放器()) 技能->通知技能效果命中(之后);
}

SkillCaster* 技能效果运行器::释放器() const { return context.释放器(); }

// A tiny rest left by repeated subtraction already counts as over, which saves an extra step.
bool 技能效果运行器::倒数(double& 剩余, double delta) { return (剩余 -= delta) <= TimePassed::rounding; }

SkillContext 技能效果运行器::原处(const TargetRuleData* 规则) const {
	double 朝向 = context.direction.x < 0 ? -1 : 1;
	std::vector<战斗者*> 目标;
	// With a rule given, the caster must still exist.
	if (规则) 目标 = 规则->find_targets_from_snapshot(*context.caster, context.cast_position, 朝向);
	SkillContext 之后 = context.新目标(目标);
	之后.cast_position = context.cast_position;
	之后.direction = {朝向, 0};
	return 之后;
}

void 延迟运行器::运行(double delta) {
	if (!倒数(_剩余延迟, delta)) return;
	到时();
	free_later();
}

void 限时加成::运行(double delta) {
	if (!倒数(_剩余时间, delta)) return;
	// Free this runner before 结束 is called: a listener may cast the skill again, and that cast must get a new runner.
	free_later();
	结束(true);
}

void 限时加成::结束(bool 到期) {
	auto 属性 = context.获取攻击者属性();
	// The flag is cleared first, so 收回 runs at most once even if 结束 is called again.
	if (std::exchange(_进行中, false) && 属性) 收回(*属性, 到期);
}

bool 限时加成::施法者仍在() const { return 仍存活(context.caster.get()); }
