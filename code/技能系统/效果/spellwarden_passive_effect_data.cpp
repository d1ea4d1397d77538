#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/效果/施法战果.h"

namespace {
// A cast that hits several enemies restores energy. From level 2 on, a cast that kills also has a shorter cool-down;
// from level 3 on its energy is refunded.
class SpellwardenPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 最少有效命中数表{2}, 恢复精力表{1};
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(SpellwardenPassiveEffectData, PassiveSkillEffectData, 最少有效命中数表, 恢复精力表)
};
DEFINE_FIELDS(SpellwardenPassiveEffectData)

class 御法者 : public 被动<SpellwardenPassiveEffectData> {
	void on_skill_cast(const SkillData& 技能, const SkillContext& context) override {
		if (!技能.是否主动技能()) return;
		auto& 战果 = _战果表.记录命中(context);
		int 需要 = std::max(int(本级(配置().最少有效命中数表, 2)), 1);
		double 精力 = 本级(配置().恢复精力表, 1);
		if (战果.已得档位 > 0 || int(战果.命中目标.size()) < 需要 || 精力 <= 0) return;
		战果.已得档位 = 1;
		bool 恢复了 = 恢复精力(精力);
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "spellwarden");
		if (恢复了) 报告视觉触发("多目标回精", {视觉触发键::种类::施法, std::uint64_t(战果.cast_uid)});
	}
	void on_enemy_defeated(战斗者&, const Record& 攻击数据) override {
		if (技能等级() < 2 || !是否自己攻击(攻击数据) || !是否主动施法(攻击数据)) return;
		auto& 战果 = _战果表.获取(攻击数据.get(攻击键::施法编号));
		if (std::exchange(战果.击杀已结算, true)) return;
		bool 满级 = 技能等级() >= 3;
		bool 有收益 = 满级 && 恢复精力(攻击数据.get(攻击键::实际精力消耗));
		有收益 |= 释放器->缩短施法冷却(战果.cast_uid, 满级 ? 0.4 : 0.5);
		if (有收益) 报告视觉触发("击杀收益", 攻击视觉键(攻击数据));
	}

	施法战果表 _战果表;
};

std::unique_ptr<被动运行时> SpellwardenPassiveEffectData::创建运行时() const { return std::make_unique<御法者>(); }
}
