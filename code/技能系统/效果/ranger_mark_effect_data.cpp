#include "code/技能系统/runtime/ranger_combat_controller.h"

namespace {
// Marks the enemy whom the skill has hit as the ranger's prey; if there are several, the last one.
class RangerMarkEffectData : public SkillEffectData {
	void apply(SkillContext& context) const override {
		auto 控制器 = context.caster ? RangerCombatController::查找(*context.caster) : nullptr;
		if (!控制器) return;
		for (auto 目标 : context.获取效果目标列表())
			if (context.是否有效命中(*目标)) 控制器->施加猎物标记(*目标);
	}
	FIELDS(RangerMarkEffectData, SkillEffectData)
};
DEFINE_FIELDS(RangerMarkEffectData)
}
