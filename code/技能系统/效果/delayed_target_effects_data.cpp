#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"
#include "code/核心/game.h"
#include "engine/tree/tree.h"

namespace {
// Strikes again after a delay, from the place where the caster stood when he cast.
class DelayedTargetEffectsData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }

	double 延迟 = 1;
	Res<TargetRuleData> 目标规则; // null: the skill's own
	std::vector<Res<SkillEffectData>> 效果列表;
	std::vector<Res<SkillVfxData>> 表现列表;

	FIELDS(DelayedTargetEffectsData, SkillEffectData, 延迟, 目标规则, 效果列表, 表现列表)
};
DEFINE_FIELDS(DelayedTargetEffectsData, field_range("延迟", 0, 30))

class 原处再击 : public 延迟运行器 {
public:
	原处再击(const SkillContext& context, const DelayedTargetEffectsData& 配置)
	    : 延迟运行器(context, 配置.延迟), _配置(持有(配置)) {}

private:
	void 到时() override {
		auto 技能 = context.skill_data;
		if (技能 && 技能->名称含有("裂地斩"))
			if (auto 游戏 = singleton<Game>(*this)) 游戏->触发裂地斩震动();
		SkillContext 之后 = 原处(context.选用规则(_配置->目标规则.get()));
		if (之后.targets.empty()) return;
		之后.effect_data.knockback_direction_override = 之后.direction.x;
		施加(_配置->效果列表, 之后);
		显示(之后);
	}

	// Shows the pictures at the place where the caster stood when he cast. The caster is moved there while the pictures
	// are created, and then back.
	void 显示(SkillContext& 之后) const {
		auto 施法者 = 之后.caster.alive();
		if (!施法者 || _配置->表现列表.empty()) return;
		之后.effect_data.second_strike = true;
		Vec2 现在 = 施法者->world_position();
		施法者->set_world_position(之后.cast_position);
		生成表现(*this, _配置->表现列表, 之后);
		施法者->set_world_position(现在);
	}

	Res<DelayedTargetEffectsData> _配置;
};

void DelayedTargetEffectsData::apply(SkillContext& context) const {
	if (context.caster && !效果列表.empty()) context.caster->add(std::make_unique<原处再击>(context, *this));
}
}
