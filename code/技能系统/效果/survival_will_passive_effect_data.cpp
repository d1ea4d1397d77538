#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/技能系统/runtime/被动运行时.h"

namespace {
// The less health the hero has left, the more often he dodges. A dodge can heal him, give him armour for a while, and
// make his next weapon attack stronger.
class SurvivalWillPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 基础闪避率加成表{10, 10}; // percent points …
	double 每阶段闪避加成 = 4;                    // … plus this for each tenth of his health that is missing
	int 最大阶段数 = 9;
	std::vector<double> 闪避恢复生命比例表{0, 0.03};
	double 反扑攻击伤害倍率 = 0; // damage factor for the first weapon attack after a dodge; 0: none
	double 闪避获得护甲值 = 0, 护甲持续秒数 = 5;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(SurvivalWillPassiveEffectData, PassiveSkillEffectData, 基础闪避率加成表, 每阶段闪避加成, 最大阶段数,
	       闪避恢复生命比例表, 反扑攻击伤害倍率, 闪避获得护甲值, 护甲持续秒数)
};
DEFINE_FIELDS(SurvivalWillPassiveEffectData, field_range("每阶段闪避加成", 0, 100), field_range("最大阶段数", 0, 20),
              field_range("反扑攻击伤害倍率", 0, 10), field_range("闪避获得护甲值", 0, 999),
              field_range("护甲持续秒数", 0.5, 60))

class 生存意志 : public 被动<SurvivalWillPassiveEffectData> {
	void on_attach() override {
		属性()->闪避成功.connect(*this, &生存意志::on闪避);
		属性()->血量变化.connect(*this, &生存意志::更新加成);
	}
	void 更新加成() override {
		double 损失 = std::clamp(1 - 属性()->血量比例(), 0.0, 1.0);
		// Allows for rounding errors: a hero with exactly 80 % of his health must count as missing two tenths, not one.
		constexpr double 误差 = 1e-9;
		int 阶段 = std::min(int(损失 * 10 + 误差), 配置().最大阶段数);
		属性()->设置闪避值加成来源(来源, 本级(配置().基础闪避率加成表, 10) + 阶段 * 配置().每阶段闪避加成);
	}
	void on闪避() {
		if (!属性()->是否存活()) return;
		bool 恢复了 = 恢复生命(本级(配置().闪避恢复生命比例表), "survival_will");
		_反扑就绪 = 配置().反扑攻击伤害倍率 > 0;
		if (配置().闪避获得护甲值 > 0) {
			属性()->设置最大护甲值来源(来源, 配置().闪避获得护甲值);
			属性()->设置护甲值来源(来源, 配置().闪避获得护甲值);
			_护甲剩余秒数 = 配置().护甲持续秒数;
		}
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "survival_will");
		报告视觉触发(恢复了 ? Id("闪避恢复") : Id("闪避"));
	}
	void on_process(double delta) override {
		if (_护甲剩余秒数 > 0 && (_护甲剩余秒数 -= delta) <= 0) 属性()->自然到期护甲值来源(来源);
	}
	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		if (!_反扑就绪 || !是否武器攻击(攻击数据)) return;
		_反扑就绪 = false;
		放大伤害(攻击数据, 配置().反扑攻击伤害倍率);
		报告视觉触发("反扑攻击", 攻击视觉键(攻击数据));
	}

	bool _反扑就绪 = false;
	double _护甲剩余秒数 = 0;
};

std::unique_ptr<被动运行时> SurvivalWillPassiveEffectData::创建运行时() const { return std::make_unique<生存意志>(); }
}
