#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/被动运行时.h"

namespace {
// Every kill by the hero restores health. Some kills also restore energy, or raise his maximum health for as long as he
// owns the skill.
class BloodthirstPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 击杀恢复生命比例表{0.02, 0.03};
	double 击杀计数精力阈值 = 0; // number of kills after which energy is restored; below 1: never
	double 击杀计数恢复精力 = 2, 击杀计数恢复生命比例 = 0;
	double 击杀提升血量上限概率 = 0, 击杀提升血量上限 = 1;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(BloodthirstPassiveEffectData, PassiveSkillEffectData, 击杀恢复生命比例表, 击杀计数精力阈值, 击杀计数恢复精力,
	       击杀计数恢复生命比例, 击杀提升血量上限概率, 击杀提升血量上限)
};
DEFINE_FIELDS(BloodthirstPassiveEffectData, field_range("击杀计数精力阈值", 0, 1000),
              field_range("击杀计数恢复精力", 0, 999), field_range("击杀计数恢复生命比例", 0, 1),
              field_range("击杀提升血量上限概率", 0, 1), field_range("击杀提升血量上限", 0, 999))

class 嗜血术 : public 被动<BloodthirstPassiveEffectData> {
	void 更新加成() override { 属性()->设置最大血量加成来源(来源, 实例->血量上限加成); }
	void on_enemy_defeated(战斗者& 敌人, const Record& 攻击数据) override {
		if (!是否自己攻击(攻击数据) || !属性()->是否存活()) return;
		Id 触发;
		if (恢复生命(本级(配置().击杀恢复生命比例表, 0.02), "bloodthirst")) 触发 = "击杀恢复";
		if (配置().击杀计数精力阈值 >= 1 && ++_击杀数 >= 配置().击杀计数精力阈值) {
			_击杀数 -= int(配置().击杀计数精力阈值);
			if (恢复精力(配置().击杀计数恢复精力)) 触发 = "精力恢复";
			if (恢复生命(配置().击杀计数恢复生命比例, "bloodthirst") && 触发.empty()) 触发 = "击杀恢复";
		}
		if (抽中(配置().击杀提升血量上限概率) && 配置().击杀提升血量上限 > 0) {
			实例->血量上限加成 += 配置().击杀提升血量上限;
			更新加成();
			属性()->设置血量(属性()->血量 + 配置().击杀提升血量上限);
			触发 = "血量上限提升";
		}
		if (!触发.empty()) 报告视觉触发(触发, 敌人视觉键(敌人));
	}

	int _击杀数 = 0;
};

std::unique_ptr<被动运行时> BloodthirstPassiveEffectData::创建运行时() const { return std::make_unique<嗜血术>(); }
}
