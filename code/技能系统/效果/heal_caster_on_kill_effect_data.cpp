#include "code/战斗/stats.h"
#include "code/技能系统/runtime/技能治疗.h"
#include "code/技能系统/效果/guard_counter_window_effect_data.h"

namespace {
// Heals the caster for each enemy whom earlier effects of this cast have killed.
class HealCasterOnKillEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 每次击杀最大生命治疗比例 = 0.03;
	// If above 0, each kill heals this share of the stopped damage, instead of a share of his health.
	double 每次击杀拦截伤害治疗比例 = 0;
	Id 拦截伤害键 = ::拦截伤害键;

	FIELDS(HealCasterOnKillEffectData, SkillEffectData, 每次击杀最大生命治疗比例, 每次击杀拦截伤害治疗比例, 拦截伤害键)
};

DEFINE_FIELDS(HealCasterOnKillEffectData, field_range("每次击杀最大生命治疗比例", 0, 10),
              field_range("每次击杀拦截伤害治疗比例", 0, 100))

void HealCasterOnKillEffectData::apply(SkillContext& context) const {
	Stats* 属性 = context.获取攻击者属性();
	if (!属性) return;
	double 每次 = 每次击杀拦截伤害治疗比例 > 0
	                  ? context.effect_data.数值.get(Key<double>(拦截伤害键)) * 每次击杀拦截伤害治疗比例
	                  : 属性->最大血量 * 每次击杀最大生命治疗比例;
	if (每次 <= 0) return;
	for (战斗者* 目标 : context.获取效果目标列表())
		if (context.是否击杀(*目标)) 技能治疗(context, *属性, 每次, 治疗键::击杀治疗);
}
}
