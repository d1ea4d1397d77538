#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"

namespace {
// If the cast kills somebody, it heals the caster, and he may strike again within the same cast.
class RepeatWeaponSkillOnKillEffectData : public SkillEffectData {
public:
	int 最大追加次数 = 1; // for each cast; −1: no limit
	double 击杀恢复生命比例 = 0;

	void apply(SkillContext& context) const override {
		if (!context.skill_data) return;
		auto 目标 = context.获取效果目标列表();
		auto 击杀 = std::ranges::count_if(目标, [&](auto 一个) { return context.是否击杀(*一个); });
		if (击杀 == 0) return;
		if (auto 属性 = context.获取攻击者属性(); 属性 && 击杀恢复生命比例 > 0)
			属性->恢复血量(属性->最大血量 * 击杀恢复生命比例 * double(击杀));
		if (auto 释放器 = context.释放器()) 释放器->请求追加武器技能(context, 最大追加次数);
	}

	FIELDS(RepeatWeaponSkillOnKillEffectData, SkillEffectData, 最大追加次数, 击杀恢复生命比例)
};

DEFINE_FIELDS(RepeatWeaponSkillOnKillEffectData, field_range("最大追加次数", -1, 99),
              field_range("击杀恢复生命比例", 0, 1))
}
