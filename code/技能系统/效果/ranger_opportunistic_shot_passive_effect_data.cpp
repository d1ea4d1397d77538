#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"
#include "engine/system/text.h"

namespace {
// The ranger does more damage to stunned enemies, and from 易伤启用等级 on also to those with broken armour.
class RangerOpportunisticShotPassiveEffectData : public PassiveSkillEffectData {
public:
	std::unique_ptr<被动运行时> 创建运行时() const override;

	std::vector<double> 增伤倍率表{1.15, 1.15, 1.25};
	Id 晕眩状态标识 = "stunned", 易伤状态标识 = "armor_break_vulnerable";
	int 易伤启用等级 = 2;
	double 余势获益秒 = 0; // the bonus lasts this many seconds longer than the status
	FIELDS(RangerOpportunisticShotPassiveEffectData, PassiveSkillEffectData, 增伤倍率表, 晕眩状态标识, 易伤状态标识,
	       易伤启用等级, 余势获益秒)
};
DEFINE_FIELDS(RangerOpportunisticShotPassiveEffectData, field_range("易伤启用等级", 1, 6),
              field_range("余势获益秒", 0, 10))

class 趁势追击 : public 被动<RangerOpportunisticShotPassiveEffectData> {
	void on_attach() override {
		if (auto 控制器 = 释放器->职业战斗控制器.get())
			控制器->注册职业倍率提供者(来源, [this](战斗者& 目标, const Record&) { return 获取趁势倍率(目标); });
	}
	void on_detach() override {
		if (auto 控制器 = 释放器->职业战斗控制器.get()) 控制器->注销职业倍率提供者(来源);
	}

	double 获取趁势倍率(战斗者& 目标) {
		bool 看易伤 = 技能等级() >= 配置().易伤启用等级;
		bool 可趁 = 持有状态数(目标, std::array{配置().晕眩状态标识, 看易伤 ? 配置().易伤状态标识 : Id()}) > 0;
		if (可趁 && 配置().余势获益秒 > 0) 记住(目标);
		return 可趁 || std::ranges::count(_余势, 目标.object_id(), &余势::目标) ? 增伤倍率() : 1;
	}
	double 增伤倍率() const { return 本级(配置().增伤倍率表, 1.15); }

	void 记住(战斗者& 目标) {
		double 剩余 = 0;
		auto 状态 = 目标.child<StatusController>("StatusController");
		for (Id 标识 : {配置().晕眩状态标识, 配置().易伤状态标识})
			if (auto 实例 = 状态->获取状态实例(标识)) 剩余 = std::max(剩余, 实例->剩余时间);
		std::erase_if(_余势, [&](auto& 一个) { return 一个.目标 == 目标.object_id(); });
		_余势.push_back({目标.object_id(), 剩余 + 配置().余势获益秒});
	}
	void on_process(double delta) override {
		std::erase_if(_余势, [=](auto& 一个) { return (一个.剩余时间 -= delta) < 0; });
	}

	void on_direct_hit(战斗者&, const Record& 攻击数据, const HitResult&) override {
		if (攻击数据.get(攻击键::职业倍率来源) != 来源) return;
		报告视觉触发("趁势增伤", 攻击视觉键(攻击数据));
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "opportunistic_shot");
	}

	std::string 获取调试文本() const override {
		return formatted("趁势：倍率%.2f 余势%.1fs(%d目标)", 增伤倍率(), 配置().余势获益秒, int(_余势.size()));
	}

	struct 余势 {
		ObjectId 目标;
		double 剩余时间;
	};
	std::vector<余势> _余势;
};

std::unique_ptr<被动运行时> RangerOpportunisticShotPassiveEffectData::创建运行时() const {
	return std::make_unique<趁势追击>();
}
}
