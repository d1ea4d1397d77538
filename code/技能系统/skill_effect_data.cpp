#include "code/技能系统/skill_effect_data.h"

DEFINE_FIELDS(SkillEffectData)

double 按等级(std::span<const double> 数值表, int 技能等级, double 默认值) {
	if (数值表.empty()) return 默认值;
	return 数值表[std::min(std::size_t(std::max(技能等级, 1) - 1), 数值表.size() - 1)];
}

void 应用效果(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& context) {
	for (auto& 效果 : 效果列表) 效果->apply(context);
}
