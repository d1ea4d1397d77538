#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_context.h"

namespace {
// Restores some of the caster's defence, and makes him invincible for a moment.
class DefenseWindowEffectData : public SkillEffectData {
public:
	// The caster is invincible for this many seconds. If he was invincible already, the old time no longer counts, even
	// if it was longer.
	double 无敌持续时间 = 0.35;
	double 防御恢复值 = 0;

	void apply(SkillContext& context) const override {
		auto 属性 = context.获取攻击者属性();
		if (!属性) return;
		if (防御恢复值 > 0) 属性->恢复防御(防御恢复值);
		if (无敌持续时间 > 0) 属性->开始无敌帧(无敌持续时间);
	}

	FIELDS(DefenseWindowEffectData, SkillEffectData, 无敌持续时间, 防御恢复值)
};
DEFINE_FIELDS(DefenseWindowEffectData, field_range("无敌持续时间", 0, 5), field_range("防御恢复值", 0, 9999))
}
