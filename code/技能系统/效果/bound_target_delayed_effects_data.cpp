#include "code/战斗/在场.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"

namespace {
// Strikes the cast's targets again after a delay, wherever they are then.
class BoundTargetDelayedEffectsData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 延迟 = 0.12;
	Res<TargetRuleData> 目标规则; // finds new targets if none of the old ones is alive
	std::vector<Res<SkillEffectData>> 效果列表;
	std::vector<Res<SkillVfxData>> 表现列表;

	FIELDS(BoundTargetDelayedEffectsData, SkillEffectData, 延迟, 目标规则, 效果列表, 表现列表)
};
DEFINE_FIELDS(BoundTargetDelayedEffectsData, field_range("延迟", 0, 30))

class 同目标再击 : public 延迟运行器 {
public:
	同目标再击(const SkillContext& context, const BoundTargetDelayedEffectsData& 配置)
	    : 延迟运行器(context, 配置.延迟), _配置(持有(配置)) {}

private:
	bool 施法者仍在() const override { return 仍存活(context.caster.get()); }

	void 到时() override {
		auto 目标 = context.获取效果目标列表();
		std::erase_if(目标, std::not_fn(仍存活));
		if (目标.empty() && _配置->目标规则) 目标 = _配置->目标规则->find_targets(*context.caster);
		if (目标.empty()) return;
		SkillContext 之后 = context.新目标(目标);
		之后.direction = context.direction;
		之后.effect_data.second_strike = true;
		应用效果(_配置->效果列表, 之后);
		生成表现(*this, _配置->表现列表, 之后);
	}

	Res<BoundTargetDelayedEffectsData> _配置;
};

void BoundTargetDelayedEffectsData::apply(SkillContext& context) const {
	if (context.caster && !效果列表.empty()) context.caster->add(std::make_unique<同目标再击>(context, *this));
}
}
