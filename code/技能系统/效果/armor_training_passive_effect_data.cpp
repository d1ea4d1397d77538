#include "code/战斗/stats.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/skill_vfx_data.h"

namespace {
constexpr int 补甲等级 = 3;

// More defence, and more armour from every source. From level 3 on, armour that was damaged but not used up is partly
// restored after 三级破甲补回冷却 seconds without a hit.
class ArmorTrainingPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 护甲获取倍率表{1.15, 1.25, 1.35};
	double 坚甲防御倍率 = 1.2;
	double 三级破甲补回最大生命比例 = 0.08; // restored up to this share of his maximum health
	double 三级破甲补回冷却 = 5;            // seconds
	Res<SkillVfxData> 破甲补回表现;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(ArmorTrainingPassiveEffectData, PassiveSkillEffectData, 护甲获取倍率表, 坚甲防御倍率,
	       三级破甲补回最大生命比例, 三级破甲补回冷却, 破甲补回表现)
};
DEFINE_FIELDS(ArmorTrainingPassiveEffectData, field_range("坚甲防御倍率", 0, 10),
              field_range("三级破甲补回最大生命比例", 0, 1), field_range("三级破甲补回冷却", 0, 60))

class 坚甲训练 : public 被动<ArmorTrainingPassiveEffectData> {
	double 获取倍率() const { return 本级(配置().护甲获取倍率表, 1.15); }

	void on_attach() override {
		_护甲 = 属性()->护甲值;
		属性()->护甲值变化.connect(*this, &坚甲训练::on护甲变化);
		属性()->护甲吸收伤害.connect(*this, &坚甲训练::on护甲受击);
	}
	void 更新加成() override {
		属性()->设置护甲获取倍率来源(来源, 获取倍率());
		属性()->设置防御倍率来源(来源, 配置().坚甲防御倍率);
	}
	void on护甲变化(double 当前, double) {
		if (当前 <= std::exchange(_护甲, 当前)) return;
		报告事实(SkillFactIds::ARMOR_GAIN_AMPLIFIED, "armor_training");
		if (获取倍率() > 1) 报告视觉触发("护甲增幅");
	}
	void on护甲受击(double 吸收量, double 当前, double) {
		if (技能等级() < 补甲等级 || 吸收量 <= 0) return;
		_补甲倒计时.reset();
		if (当前 > 0) _补甲倒计时 = 配置().三级破甲补回冷却;
	}
	void on_process(double delta) override {
		if (!_补甲倒计时 || (*_补甲倒计时 -= delta) > 0) return;
		_补甲倒计时.reset();
		补甲();
	}
	void 补甲() {
		if (!属性()->是否存活() || 配置().三级破甲补回最大生命比例 <= 0) return;
		double 目标 = 属性()->最大血量 * 配置().三级破甲补回最大生命比例;
		属性()->增加护甲值来源(来源, std::max(目标 - 属性()->护甲值, 0.0));
		播放表现(配置().破甲补回表现, *主人());
	}

	double _护甲 = 0;
	std::optional<double> _补甲倒计时;
};

std::unique_ptr<被动运行时> ArmorTrainingPassiveEffectData::创建运行时() const { return std::make_unique<坚甲训练>(); }
}
