#include "code/技能系统/runtime/skill_context.h"
#include "code/核心/hitstop_manager.h"
#include "engine/tree/tree.h"

namespace {
// Freezes the game for a moment when the cast has hit somebody.
class HitstopEffectData : public SkillEffectData {
public:
	double 命中停顿时间 = 0.06; // seconds of real time
	bool 仅任意有效命中后 = true;

	void apply(SkillContext& context) const override {
		auto 命中 = [&](战斗者* 目标) { return context.是否有效命中(*目标); };
		if (!context.caster || (仅任意有效命中后 && !std::ranges::any_of(context.获取效果目标列表(), 命中))) return;
		if (auto 停顿 = singleton<HitstopManager>(*context.caster)) 停顿->start_hitstop(命中停顿时间);
	}

	FIELDS(HitstopEffectData, SkillEffectData, 命中停顿时间, 仅任意有效命中后)
};

DEFINE_FIELDS(HitstopEffectData, field_range("命中停顿时间", 0, 1))
}
