#include "code/技能系统/skill_effect_data.h"

DEFINE_FIELDS(SkillEffectData)

void 应用效果(std::span<const Res<SkillEffectData>> 效果列表, SkillContext& context) {
	for (auto& 效果 : 效果列表) 效果->apply(context);
}
