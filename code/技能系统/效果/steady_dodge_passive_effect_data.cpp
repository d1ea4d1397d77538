#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/核心/game.h"
#include "engine/tree/tree.h"

namespace {
// Each dodge raises the hero's chance to dodge again, up to a limit.
class SteadyDodgePassiveEffectData : public PassiveSkillEffectData {
public:
	double 基础闪避率加成 = 5, 每次闪避额外加成 = 1, 额外加成上限 = 30; // percent points
	// Strength of the phone's vibration when he hits; 0: none.
	double 打击震动强度 = 0.12;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(SteadyDodgePassiveEffectData, PassiveSkillEffectData, 基础闪避率加成, 每次闪避额外加成, 额外加成上限,
	       打击震动强度)
};
DEFINE_FIELDS(SteadyDodgePassiveEffectData, field_range("基础闪避率加成", 0, 100),
              field_range("每次闪避额外加成", 0, 100), field_range("额外加成上限", 0, 100),
              field_range("打击震动强度", 0, 1))

class 稳步闪避 : public 被动<SteadyDodgePassiveEffectData> {
	void on_attach() override { 属性()->闪避成功.connect(*this, &稳步闪避::on闪避); }
	void 更新加成() override {
		double 额外 = std::min(_层数 * 配置().每次闪避额外加成, 配置().额外加成上限);
		属性()->设置闪避值加成来源(来源, 配置().基础闪避率加成 + 额外);
	}
	void on闪避() {
		if (_层数 >= std::round(配置().额外加成上限 / std::max(配置().每次闪避额外加成, 0.01))) return;
		_层数++;
		更新加成();
		报告视觉触发("闪避叠层");
	}
	void on_direct_hit(战斗者&, const Record&, const HitResult&) override {
		if (auto game = singleton<Game>(*释放器); game && 配置().打击震动强度 > 0)
			game->触发手机震动(配置().打击震动强度); // Game itself leaves out vibrations that follow too soon
	}
	int _层数 = 0;
};

std::unique_ptr<被动运行时> SteadyDodgePassiveEffectData::创建运行时() const { return std::make_unique<稳步闪避>(); }
}
