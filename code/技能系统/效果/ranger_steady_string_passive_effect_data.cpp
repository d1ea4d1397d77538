#include "code/事件系统/事件进程.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

namespace {
// In a fight, the ranger's normal attacks are stronger when nobody has hit her for a while.
class RangerSteadyStringPassiveEffectData : public PassiveSkillEffectData {
public:
	std::unique_ptr<被动运行时> 创建运行时() const override;

	std::vector<double> 稳定伤害倍率表{1.1, 1.15, 1.25};
	std::vector<double> 恢复等待秒表{3};
	Id 普通攻击来源标识 = 攻击来源::普攻;
	FIELDS(RangerSteadyStringPassiveEffectData, PassiveSkillEffectData, 稳定伤害倍率表, 恢复等待秒表, 普通攻击来源标识)
};
DEFINE_FIELDS(RangerSteadyStringPassiveEffectData)

class 稳弦 : public 被动<RangerSteadyStringPassiveEffectData> {
	void on_attach() override {
		if (auto 英雄 = dynamic_cast<主角色*>(主人())) 英雄->受到命中.connect(*this, &稳弦::重新等待);
	}
	void on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键) override { 重新等待(); }

	void on_process(double delta) override {
		auto 进程 = singleton<事件进程>(*释放器);
		if (!进程 || !进程->是否处于敌人已参战的事件()) return 重新等待();
		_未受击时间 += delta;
		if (_已提示 || !是否稳定()) return;
		_已提示 = true;
		报告视觉触发("稳弦生效");
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "steady_string_active");
	}

	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		if (!是否稳定() || !是否自己攻击(攻击数据) || 攻击数据.get(攻击键::攻击类型) != "远程") return;
		if (攻击数据.get(攻击键::来源系统) != 配置().普通攻击来源标识) return;
		放大伤害(攻击数据, 稳定倍率());
	}

	std::string 获取调试文本() const override {
		return formatted("%s 计时%.2f/%.1fs 倍率%.2f", 是否稳定() ? "生效" : "未生效", _未受击时间, 恢复等待秒(),
		                 稳定倍率());
	}

	double 恢复等待秒() const { return std::max(本级(配置().恢复等待秒表, 3), 0.1); }
	double 稳定倍率() const { return 本级(配置().稳定伤害倍率表, 1.1); }
	bool 是否稳定() const { return _未受击时间 >= 恢复等待秒(); }
	void 重新等待() { _未受击时间 = 0, _已提示 = false; }

	double _未受击时间 = 0; // seconds; counted only in fights
	bool _已提示 = false;
};

std::unique_ptr<被动运行时> RangerSteadyStringPassiveEffectData::创建运行时() const { return std::make_unique<稳弦>(); }
}
