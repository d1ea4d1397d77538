#include "code/战斗/stats.h"
#include "code/技能系统/效果/guard_counter_window_effect_data.h"

namespace {
// At the end of a guard window, a share of the stopped damage becomes armour. The armour stays until hits have used it
// up. Another cast adds new armour and leaves the old armour as it is.
class GuardArmorRewardEffectData : public SkillEffectData {
public:
	Id 累计伤害键 = 拦截伤害键;
	double 拦截伤害比例 = 0.6;
	double 最大生命上限比例 = 0.2; // at most this share of his maximum health

	void apply(SkillContext& context) const override {
		double 拦截伤害 = context.effect_data.数值.get(Key<double>(累计伤害键));
		auto 属性 = context.获取攻击者属性();
		if (拦截伤害 <= 0 || !属性) return;
		double 倍率 = context.获取通用技能效果倍率(), 上限 = 属性->最大血量 * 最大生命上限比例 * 倍率;
		Id 来源("guard_barrier:" + std::to_string(context.effect_data.cast_uid));
		属性->设置最大护甲值来源(来源, 上限);
		属性->设置护甲值来源(来源, std::min(属性->计算护甲获取量(拦截伤害 * 拦截伤害比例 * 倍率), 上限));
	}

	FIELDS(GuardArmorRewardEffectData, SkillEffectData, 累计伤害键, 拦截伤害比例, 最大生命上限比例)
};
DEFINE_FIELDS(GuardArmorRewardEffectData, field_range("拦截伤害比例", 0, 5), field_range("最大生命上限比例", 0, 1))
}
