#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/效果/低血姿态.h"
#include "code/状态系统/status_data.h"

namespace {
// While the hero has little health left, he attacks faster, and every enemy's death restores some of his health.
class BerserkerPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 生命比例阈值表{0.3}, 攻击间隔倍率表{1 / 1.2}, 连击数加成表{0}, 连击冷却缩减表{0};
	std::vector<double> 命中恢复最大生命比例表{0}; // restored by each hit, even while he still has much health
	std::vector<double> 击杀恢复生命比例表{0.03};
	// Shown while he has little health; by level, the last one for all higher levels.
	std::vector<Res<StatusData>> 狂战状态表;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(BerserkerPassiveEffectData, PassiveSkillEffectData, 生命比例阈值表, 攻击间隔倍率表, 连击数加成表,
	       连击冷却缩减表, 命中恢复最大生命比例表, 击杀恢复生命比例表, 狂战状态表)
};
DEFINE_FIELDS(BerserkerPassiveEffectData)

class 狂战术 : public 被动<BerserkerPassiveEffectData, 低血姿态> {
public:
	狂战术() : 被动("berserker_low_hp", true) {}

private:
	double 血量阈值() const override { return 本级(配置().生命比例阈值表, 0.3); }
	void 应用姿态() override {
		属性()->设置攻击间隔倍率来源(来源, 本级(配置().攻击间隔倍率表, 1 / 1.2));
		主人()->设置连击数加成来源(来源, int(本级(配置().连击数加成表)));
		主人()->设置连击冷却缩减来源(来源, 本级(配置().连击冷却缩减表));
	}
	Res<StatusData> 姿态状态() const override {
		auto& 各级 = 配置().狂战状态表;
		return 各级.empty() ? nullptr : 各级[std::min(std::size_t(技能等级()), 各级.size()) - 1];
	}
	// The passive reports to the core at this interval. It is at least 内部冷却 of the charge rules, because the core
	// ignores reports that come sooner.
	double 报告间隔() const override {
		double 间隔 = 低血姿态::报告间隔();
		if (auto 充能 = 实例->data->核心充能配置)
			for (auto& 规则 : 充能->充能规则)
				if (规则.是否有效() && 规则.事实标识 == SkillFactIds::PASSIVE_TRIGGER)
					间隔 = std::max(间隔, 规则.内部冷却);
		return 间隔;
	}

	void on_direct_hit(战斗者&, const Record& 攻击数据, const HitResult&) override {
		if (是否直接攻击(攻击数据) && 恢复生命(本级(配置().命中恢复最大生命比例表)))
			报告视觉触发("命中恢复", 攻击视觉键(攻击数据));
	}
	void on_enemy_defeated(战斗者&, const Record&) override {
		if (激活中() && 恢复生命(本级(配置().击杀恢复生命比例表, 0.03), "berserker_kill_heal"))
			报告视觉触发("击杀恢复");
	}
};

std::unique_ptr<被动运行时> BerserkerPassiveEffectData::创建运行时() const { return std::make_unique<狂战术>(); }
}
