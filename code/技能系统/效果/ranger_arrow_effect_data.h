#pragma once
#include "code/技能系统/效果/damage_effect_data.h"

class PackedScene;
class RangerCombatController;

// The damage of an arrow: a multiple of the bow's damage at the moment when the cast was paid for.
class RangerArrowDamageEffectData : public DamageEffectData {
public:
	double 已标记追加倍率 = 0; // added to the multiple if the target is the marked prey

	FIELDS(RangerArrowDamageEffectData, DamageEffectData, 已标记追加倍率)

protected:
	Record _build_attack_data(const SkillContext& context, const 战斗者& target) const override;
};

// Shoots arrows from the ranger's bow, one after the other.
class RangerArrowEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	操作结果 检查施放条件(const 战斗者& 施法者, double 生命价格) const override;

	struct 单箭 {
		战斗者* 目标 = nullptr; // null: straight ahead
		double 倍率 = 1;
		bool 追加 = false; // an extra arrow: it triggers no passives and charges no cores
		int 段号 = 1;
		bool 放弦声 = false;
	};
	// Shoots a single arrow immediately. The context must have a `ranger_snapshot`.
	void 发射单箭(RangerCombatController& 控制器, const SkillContext& context, const 单箭& 这支) const;

	Res<PackedScene> 箭队列场景, 箭场景;
	Res<PackedScene> 粒子尾迹场景; // used if the bow has no trail of its own
	bool 躯干高度平射 = false;     // flies level, at the height of the target's body
	bool 逐个分散目标 = false;     // one arrow for each target of the cast
	Res<RangerArrowDamageEffectData> 命中伤害;
	std::vector<Res<SkillEffectData>> 命中后效果;
	int 箭数 = 1;
	double 箭间隔 = 0.3, 伤害倍率 = 1;
	int 最大贯穿目标 = 1;
	double 飞行速度 = 650, 最大射程 = 650;
	bool 追加箭 = false;
	Id 来源系统 = "ranger_skill";
	double 散射副箭倍率 = 0; // damage factor of a second arrow at another enemy; 0: none
	// If not empty, used instead of 伤害倍率: the damage factor for the first enemy whom an arrow hits, for the second
	// enemy, and so on.
	std::vector<double> 贯穿分档倍率;

	FIELDS(RangerArrowEffectData, SkillEffectData, 箭队列场景, 箭场景, 粒子尾迹场景, 躯干高度平射, 逐个分散目标,
	       命中伤害, 命中后效果, 箭数, 箭间隔, 伤害倍率, 最大贯穿目标, 飞行速度, 最大射程, 追加箭, 来源系统,
	       散射副箭倍率, 贯穿分档倍率)
};
