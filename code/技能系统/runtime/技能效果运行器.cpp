#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/runtime/skill_caster.h"

void 技能效果运行器::fixed(double delta) {
	if (freeing()) return;
	if (!context.caster.alive()) return free_later();
	auto 技能 = 释放器();
	技能 && 技能->技能运行是否暂停() ? 暂停中(delta) : 运行(delta);
}

void 技能效果运行器::施加(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& 之后) {
	应用效果(效果列表, 之后);
	if (auto 技能 = 释放器()) 技能->通知技能效果命中(之后);
}

SkillCaster* 技能效果运行器::释放器() const {
	return context.caster ? context.caster->child<SkillCaster>("SkillCaster") : nullptr;
}
