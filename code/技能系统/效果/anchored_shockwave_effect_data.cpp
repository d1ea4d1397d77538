#include "code/战斗/在场.h"
#include "code/技能系统/runtime/技能效果运行器.h"

namespace {
// An aftershock where the main target was hit: everybody else near that place takes a share of the damage.
class AnchoredShockwaveEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 延迟 = 0.35;
	double 半径 = 80;
	double 主目标伤害比例 = 0.6;
	std::vector<Res<SkillEffectData>> 效果列表; // they find the damage in the context, as "anchored_shockwave_damage"

	FIELDS(AnchoredShockwaveEffectData, SkillEffectData, 延迟, 半径, 主目标伤害比例, 效果列表)
};
DEFINE_FIELDS(AnchoredShockwaveEffectData, field_range("延迟", 0, 5), field_range("半径", 0, 500),
              field_range("主目标伤害比例", 0, 2))

class 余震 : public 延迟运行器 {
public:
	余震(const SkillContext& context, const AnchoredShockwaveEffectData& 配置, 战斗者& 主目标, double 伤害)
	    : 延迟运行器(context, 配置.延迟), _配置(持有(配置)), _主目标(主目标), _位置(主目标.world_position()),
	      _伤害(伤害) {}

private:
	void 到时() override {
		auto 目标 = 在场敌人(*tree()).除了(_主目标.get()).圆内(_位置, _配置->半径).列表();
		if (目标.empty()) return;
		SkillContext 之后 = context.新目标(目标);
		之后.hit_position = _位置;
		之后.effect_data.数值.set_number("anchored_shockwave_damage", _伤害);
		施加(_配置->效果列表, 之后);
	}

	Res<AnchoredShockwaveEffectData> _配置;
	Ref<战斗者> _主目标;
	Vec2 _位置;
	double _伤害;
};

void AnchoredShockwaveEffectData::apply(SkillContext& context) const {
	auto 主目标 = context.target();
	if (!context.caster || !主目标 || !context.是否有效命中(*主目标)) return;
	double 伤害 = context.获取命中结果(*主目标)->最终伤害 * 主目标伤害比例;
	context.caster->add(std::make_unique<余震>(context, *this, *主目标, 伤害));
}
}
