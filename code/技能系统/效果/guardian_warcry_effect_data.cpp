/*
 * Gives the caster a timed set of bonuses through a runner that lives beside him. apply asks for
 * the runner by an id and calls refresh, which sets the bonuses and the duration; 收回 takes them
 * back under the same name. Each bonus set in refresh therefore needs its counterpart in 收回.
 */
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/runtime/技能治疗.h"

namespace {
constexpr Id 来源系统 = "guardian_warcry";

// For a while the caster attacks faster, hits harder and has more armour. Armour that is left at the end heals him.
class GuardianWarcryEffectData : public SkillEffectData {
public:
	double 持续时间 = 10;
	double 攻击间隔倍率 = 0.8, 最终伤害倍率 = 1.05;
	double 连击冷却缩减 = 0.4;                          // seconds
	double 护甲最大生命比例 = 0.35, 到期治疗比例 = 0.3; // 到期治疗比例 is a share of the armour that is left

	void apply(SkillContext& context) const override;

	FIELDS(GuardianWarcryEffectData, SkillEffectData, 持续时间, 攻击间隔倍率, 最终伤害倍率, 连击冷却缩减,
	       护甲最大生命比例, 到期治疗比例)
};
DEFINE_FIELDS(GuardianWarcryEffectData, field_range("持续时间", 0.1, 60), field_range("攻击间隔倍率", 0.05, 3),
              field_range("最终伤害倍率", 0, 10), field_range("连击冷却缩减", 0, 10),
              field_range("护甲最大生命比例", 0, 2), field_range("到期治疗比例", 0, 1))

class GuardianWarcryRunner : public 限时加成 {
public:
	using 限时加成::限时加成;
	void refresh(const SkillContext& 新的, const GuardianWarcryEffectData& 效果) {
		context = 新的;
		_效果 = 持有(效果);
		持续(效果.持续时间);
		auto& 属性 = *context.获取攻击者属性();
		属性.设置攻击间隔倍率来源(name(), 效果.攻击间隔倍率);
		属性.设置最终伤害倍率来源(name(), 效果.最终伤害倍率);
		context.caster->设置连击冷却缩减来源(name(), 效果.连击冷却缩减);
		// Maximum and current armour get the same value, so this source starts full, and a refresh
		// fills it up again.
		double 护甲 = 属性.计算护甲获取量(属性.最大血量 * 效果.护甲最大生命比例 * context.获取通用技能效果倍率());
		属性.设置最大护甲值来源(name(), 护甲);
		属性.设置护甲值来源(name(), 护甲);
		if (auto 技能 = 释放器()) 技能->报告核心充能事实(context, SkillFactIds::BUFF_APPLIED, 来源系统);
	}

private:
	void 收回(Stats& 属性, bool 到期) override {
		属性.移除攻击间隔倍率来源(name());
		属性.移除最终伤害倍率来源(name());
		context.caster->移除连击冷却缩减来源(name());
		// If the runner ends before its time, the armour goes without any healing.
		if (!到期) return void(属性.移除护甲值来源(name()));
		Record 说明;
		说明.set(攻击键::来源系统, 来源系统);
		double 剩余护甲 = 属性.自然到期护甲值来源(name(), 说明);
		// With 200 armour left and a 到期治疗比例 of 0.3, the heal is requested with 60.
		if (剩余护甲 > 0) 技能治疗(context, 属性, 剩余护甲 * _效果->到期治疗比例, 治疗键::战吼到期治疗);
	}

	Res<GuardianWarcryEffectData> _效果;
};

void GuardianWarcryEffectData::apply(SkillContext& context) const {
	if (!context.获取攻击者属性() || !context.skill_data) return;
	// Built from the skill, not from the single cast, so a repeated cast asks for the same runner
	// id.
	Id 来源("guardian_warcry:" + context.skill_data->获取skill_id().str());
	限时加成::取得<GuardianWarcryRunner>(context, 来源).refresh(context, *this);
}
}
