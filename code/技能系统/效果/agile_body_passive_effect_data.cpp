#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/被动运行时.h"

namespace {
// The hero walks faster. He also gets more agility, and therefore strikes a new opponent sooner.
class AgileBodyPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 移动速度倍率表{1.1}, 敏捷倍率表{1};
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(AgileBodyPassiveEffectData, PassiveSkillEffectData, 移动速度倍率表, 敏捷倍率表)
};
DEFINE_FIELDS(AgileBodyPassiveEffectData)

class 敏捷身手 : public 被动<AgileBodyPassiveEffectData> {
	void on_attach() override {
		主人()->节奏.重新接敌.connect(*this, [this] { 报告事实(SkillFactIds::REENGAGED, "agile_body"); });
	}
	void 更新加成() override {
		if (auto 移动 = 主人()->移动节点.get())
			移动->设置移动速度倍率来源(来源, std::max(本级(配置().移动速度倍率表, 1.25), 0.05));
		属性()->设置敏捷倍率来源(来源, 本级(配置().敏捷倍率表, 1));
	}
	void on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键 遭遇) override {
		报告视觉触发("常驻属性生效", 遭遇);
	}
};

std::unique_ptr<被动运行时> AgileBodyPassiveEffectData::创建运行时() const { return std::make_unique<敏捷身手>(); }
}
