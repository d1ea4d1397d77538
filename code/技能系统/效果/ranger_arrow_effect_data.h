#pragma once
#include "code/技能系统/效果/damage_effect_data.h"

class PackedScene;
class RangerCombatController;

// What an arrow of a skill does to whom it hits: a multiple of what the bow did when the cast was paid for.
class RangerArrowDamageEffectData : public DamageEffectData {
public:
	double 已标记追加倍率 = 0; // on top, at the marked prey

	FIELDS(RangerArrowDamageEffectData, DamageEffectData, 已标记追加倍率)

protected:
	Record _build_attack_data(const SkillContext& context, const 战斗者& target) const override;
};

// Shoots arrows from the ranger's bow, one after the other.
class RangerArrowEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	struct 单箭 {
		战斗者* 目标 = nullptr; // null: straight ahead
		double 倍率 = 1;
		bool 追加 = false; // on top of others: it wakes no passives and charges no cores
		int 段号 = 1;
		bool 放弦声 = false;
	};
	// Lets one arrow go at once. The context needs the bow's snapshot.
	void 发射单箭(RangerCombatController& 控制器, const SkillContext& context, const 单箭& 这支) const;

	Res<PackedScene> 箭队列场景, 箭场景;
	Res<PackedScene> 粒子尾迹场景; // where the bow has none
	bool 躯干高度平射 = false;     // level, at the height of the target's body
	bool 逐个分散目标 = false;     // an arrow for each target of the cast
	Res<RangerArrowDamageEffectData> 命中伤害;
	std::vector<Res<SkillEffectData>> 命中后效果;
	int 箭数 = 1;
	double 箭间隔 = 0.3, 伤害倍率 = 1;
	int 最大贯穿目标 = 1;
	double 飞行速度 = 650, 最大射程 = 650;
	bool 追加箭 = false;
	Id 来源系统 = "ranger_skill";
	double 散射副箭倍率 = 0;          // each arrow brings a second one, at somebody else
	std::vector<double> 贯穿分档倍率; // for the first whom an arrow hits, the second …; in place of its own

	FIELDS(RangerArrowEffectData, SkillEffectData, 箭队列场景, 箭场景, 粒子尾迹场景, 躯干高度平射, 逐个分散目标,
	       命中伤害, 命中后效果, 箭数, 箭间隔, 伤害倍率, 最大贯穿目标, 飞行速度, 最大射程, 追加箭, 来源系统,
	       散射副箭倍率, 贯穿分档倍率)
};
