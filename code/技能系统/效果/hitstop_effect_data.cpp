#include "code/技能系统/runtime/skill_context.h"
#include "code/核心/hitstop_manager.h"
#include "engine/tree/tree.h"

namespace {
// The game holds its breath for a moment when a blow lands.
class HitstopEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 命中停顿时间 = 0.06; // real seconds
	bool 仅任意有效命中后 = true;

	FIELDS(HitstopEffectData, SkillEffectData, 命中停顿时间, 仅任意有效命中后)
};

DEFINE_FIELDS(HitstopEffectData, field_range("命中停顿时间", 0, 1))

void HitstopEffectData::apply(SkillContext& context) const {
	if (!context.caster || 命中停顿时间 <= 0) return;
	auto 打中了 = [&](战斗者* 目标) { return context.是否有效命中(*目标); };
	if (仅任意有效命中后 && std::ranges::none_of(context.获取效果目标列表(), 打中了)) return;
	if (auto 停顿 = singleton<HitstopManager>(*context.caster)) 停顿->start_hitstop(命中停顿时间);
}
}
