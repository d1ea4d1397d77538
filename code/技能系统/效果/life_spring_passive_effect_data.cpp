/*
 * Runs two independent timers, one for health and one for energy, with intervals and amounts
 * looked up for the current skill level. Both stand still while the hero is dead.
 */
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/被动运行时.h"

namespace {
// Restores health at regular intervals, and energy if that is set.
class LifeSpringPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 触发间隔表{5}, 恢复最大生命比例表{0.01};
	std::vector<double> 精力触发间隔表{0}, 恢复精力表{0}; // 0: never
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(LifeSpringPassiveEffectData, PassiveSkillEffectData, 触发间隔表, 恢复最大生命比例表, 精力触发间隔表,
	       恢复精力表)
};
DEFINE_FIELDS(LifeSpringPassiveEffectData)

class 生命源泉 : public 被动<LifeSpringPassiveEffectData> {
	void on_process(double delta) override {
		if (!属性()->是否存活()) return;
		bool 恢复了 = false;
		// 到时 comes first so that the timer also runs at full health; a tick that falls due then is
		// simply lost.
		if (到时(_血量计时, delta, 本级(配置().触发间隔表, 5)) && !属性()->血量是否已满())
			恢复了 |= 恢复生命(本级(配置().恢复最大生命比例表, 0.01), "life_spring");
		if (到时(_精力计时, delta, 本级(配置().精力触发间隔表))) 恢复了 |= 恢复精力(本级(配置().恢复精力表));
		// If both restore in the same frame, the visual is reported once.
		if (恢复了) 报告视觉触发("周期恢复");
	}

	double _血量计时 = 0, _精力计时 = 0;
};

std::unique_ptr<被动运行时> LifeSpringPassiveEffectData::创建运行时() const { return std::make_unique<生命源泉>(); }
}
