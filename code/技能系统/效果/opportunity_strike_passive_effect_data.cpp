#include "code/战斗/命中判断.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/skill_vfx_data.h"

namespace {
constexpr Key<bool> 乘隙而击视觉候选{"乘隙而击视觉候选"}; // this passive has made the hit stronger

// More damage to enemies that are stunned, have broken armour or burn. If such an enemy dies, the hero is healed.
class OpportunityStrikePassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 单异常伤害倍率表{1.15, 1.25, 1.2};
	double 三级双异常伤害倍率 = 1.5; // from level 3 on, for enemies with two of the statuses
	bool 锁定二级倍率 = false;       // uses the factor of level 2 at every level
	Id 晕眩状态标识 = "stunned", 易伤状态标识 = "armor_break_vulnerable", 灼烧状态标识 = "burning";
	double 击杀恢复生命比例 = 0.05;
	Res<SkillVfxData> 触发表现;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(OpportunityStrikePassiveEffectData, PassiveSkillEffectData, 单异常伤害倍率表, 三级双异常伤害倍率,
	       锁定二级倍率, 晕眩状态标识, 易伤状态标识, 灼烧状态标识, 击杀恢复生命比例, 触发表现)

	std::array<Id, 3> 异常状态() const { return {晕眩状态标识, 易伤状态标识, 灼烧状态标识}; }
};
DEFINE_FIELDS(OpportunityStrikePassiveEffectData, field_range("三级双异常伤害倍率", 1, 10),
              field_range("击杀恢复生命比例", 0, 1))

class 乘隙而击 : public 被动<OpportunityStrikePassiveEffectData> {
	double 倍率(int 异常数) const {
		if (配置().锁定二级倍率) return 按等级(配置().单异常伤害倍率表, 2, 1.15);
		if (异常数 >= 2 && 技能等级() >= 3) return 配置().三级双异常伤害倍率;
		return 本级(配置().单异常伤害倍率表, 1.15);
	}
	void modify_outgoing_attack_data(战斗者& 目标, Record& 攻击数据) override {
		if (!是否直接攻击(攻击数据)) return;
		int 异常数 = 持有状态数(目标, 配置().异常状态());
		if (异常数 == 0) return;
		放大伤害(攻击数据, 倍率(异常数));
		攻击数据.set(乘隙而击视觉候选, true);
		播放表现(配置().触发表现, 目标);
	}
	void on_direct_hit(战斗者&, const Record& 攻击数据, const HitResult&) override {
		if (!攻击数据.get(乘隙而击视觉候选)) return;
		报告事实(SkillFactIds::PASSIVE_TRIGGER, "opportunity_strike");
		报告视觉触发("异常增伤", 攻击视觉键(攻击数据));
	}
	void on_enemy_defeated(战斗者& 敌人, const Record&) override {
		try_heal_on_enemy_defeated(敌人, 配置().异常状态(), 配置().击杀恢复生命比例);
	}
};

std::unique_ptr<被动运行时> OpportunityStrikePassiveEffectData::创建运行时() const {
	return std::make_unique<乘隙而击>();
}
}
