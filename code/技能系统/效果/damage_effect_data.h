#pragma once
#include "code/技能系统/runtime/skill_context.h"

// Hits the targets of a cast, and stores each result in the context for later effects.
class DamageEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	// Resets an enemy's combo. If a combo was running, tells the caster's equipment.
	static void 重置连击(const SkillContext& context, 战斗者& target);

	double 基础伤害 = 10;
	// True: the damage of a normal attack × 施法者普攻伤害倍率 replaces 基础伤害.
	bool 使用施法者普攻伤害 = false;
	double 施法者普攻伤害倍率 = 1;
	bool 追加施法者普攻伤害 = false; // adds the damage of a normal attack to 基础伤害
	Id 攻击属性名;                   // a field of the caster's Stats; its value × 攻击属性倍率 is added
	double 攻击属性倍率 = 0;
	double 暴击伤害倍率 = 2;
	bool 使用施法者普攻暴击倍率 = false;
	bool 应用于全部目标 = true;
	// Names of numbers in the context. The number named by 上下文伤害键 replaces 基础伤害; the number named by
	// 上下文追加伤害键 is added.
	Id 上下文伤害键, 上下文追加伤害键;

	bool 使用目标生命比例倍率 = false; // true: targets whose share of health is below 目标生命比例阈值 take more damage
	double 目标生命比例阈值 = 0.5;
	bool 目标生命比例包含等于 = false;
	double 目标生命比例伤害倍率 = 1;
	bool 使用追加次数阈值阶梯 = false; // true: each follow-up has its own threshold, from 追加次数阈值阶梯
	std::vector<double> 追加次数阈值阶梯{0.5, 0.6, 0.8};
	double 目标防御伤害倍率 = 0; // adds this multiple of the target's defence

	bool 真实伤害 = false, 忽略防御 = false, 忽略闪避 = false, 忽略招架 = false, 忽略无敌 = false;
	bool 强制暴击 = false, 禁用暴击 = false, 禁用无敌帧 = false;
	bool 命中后重置目标攻击连击 = false;

	FIELDS(DamageEffectData, SkillEffectData, 基础伤害, 使用施法者普攻伤害, 施法者普攻伤害倍率, 追加施法者普攻伤害,
	       攻击属性名, 攻击属性倍率, 暴击伤害倍率, 使用施法者普攻暴击倍率, 应用于全部目标, 上下文伤害键,
	       上下文追加伤害键, 使用目标生命比例倍率, 目标生命比例阈值, 目标生命比例包含等于, 目标生命比例伤害倍率,
	       使用追加次数阈值阶梯, 追加次数阈值阶梯, 目标防御伤害倍率, 真实伤害, 忽略防御, 忽略闪避, 忽略招架, 忽略无敌,
	       强制暴击, 禁用暴击, 禁用无敌帧, 命中后重置目标攻击连击)

protected:
	// The attack data of a hit. Derived kinds of damage change this record.
	virtual Record _build_attack_data(const SkillContext& context, const 战斗者& target) const;

private:
	double _get_final_damage(const SkillContext& context, const 战斗者& target) const;
	double 生命比例倍率(const SkillContext& context, const Stats& 属性) const;
	HitResult 击中(const SkillContext& context, 战斗者& target) const;
};
