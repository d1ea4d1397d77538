/*
 * Pushes the cast's targets away, each with its own strength. apply filters the targets, and 击退
 * picks direction and strength, then either moves the target at once or, if the hit killed it,
 * leaves the push with the dying character to be used after death.
 */
#include "code/战斗/basic_move_node.h"
#include "code/战斗/战斗角色.h"
#include "code/技能系统/runtime/skill_context.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
// Pushes back the enemies whom the cast has hit. Those who died from the hit fly as corpses.
class KnockbackEffectData : public SkillEffectData {
public:
	double 力度 = 80;
	bool 使用力度范围 = false;
	double 最小力度 = 80, 最大力度 = 80;
	bool 使用距离范围 = false; // true: pushes by a distance in px, and ignores the forces above
	double 最小距离 = 0, 最大距离 = 0;
	double 弹起倍率 = 1;
	bool 应用于全部目标 = true, 仅有效命中后 = true;

	void apply(SkillContext& context) const override {
		for (战斗者* 目标 : context.获取效果目标列表(应用于全部目标))
			if (!仅有效命中后 || context.是否有效命中(*目标)) 击退(context, *目标);
	}

	FIELDS(KnockbackEffectData, SkillEffectData, 力度, 使用力度范围, 最小力度, 最大力度, 使用距离范围, 最小距离,
	       最大距离, 弹起倍率, 应用于全部目标, 仅有效命中后)

private:
	void 击退(const SkillContext& context, 战斗者& 目标) const {
		if (!目标.移动节点) return;
		auto& 随机 = 目标.tree()->random();
		double 方向 = context.获取目标击退方向符号(目标);
		// A distance range goes before a force range, and that before the fixed 力度. The random
		// value is drawn anew for each target, so enemies hit together may fly differently far.
		double 多大 = 使用距离范围   ? 随机.real(最小距离, 最大距离)
		              : 使用力度范围 ? 随机.real(最小力度, 最大力度)
		                             : 力度;
		auto 结果 = context.获取命中结果(目标);
		// Stays null for survivors and for dead targets that are not a 战斗角色; both are pushed
		// directly below.
		auto 将死者 = 结果 && 结果->是否死亡 ? dynamic_cast<战斗角色*>(&目标) : nullptr;
		if (将死者) {
			Record 击退数据;
			击退数据.set(攻击键::击退方向, 方向);
			击退数据.set(攻击键::击退弹起倍率, 弹起倍率);
			if (使用距离范围) 击退数据.set(攻击键::使用定距击退, true);
			// The key must match the unit of 多大: px under 击退距离, force under 击退值. The flag above
			// marks the first case.
			击退数据.set(使用距离范围 ? 攻击键::击退距离 : 攻击键::击退值, 多大);
			将死者->注册致死后续击退(击退数据);
		} else if (使用距离范围)
			目标.移动节点->施加定距击退(方向, 多大, 弹起倍率);
		else
			目标.移动节点->施加击退(方向, 多大, 弹起倍率);
	}
};

DEFINE_FIELDS(KnockbackEffectData, field_range("力度", 0, 9999), field_range("最小力度", 0, 9999),
              field_range("最大力度", 0, 9999), field_range("最小距离", 0, 9999), field_range("最大距离", 0, 9999),
              field_range("弹起倍率", 0, 10))
}
