#include "code/战斗/basic_move_node.h"
#include "code/战斗/战斗角色.h"
#include "code/技能系统/runtime/skill_context.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
// Pushes those whom the cast has hit; its damage brings no knockback of its own.
class KnockbackEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	double 力度 = 80; // px/s
	bool 使用力度范围 = false;
	double 最小力度 = 80, 最大力度 = 80;
	bool 使用距离范围 = false; // exactly so far, in px, in place of the speed
	double 最小距离 = 0, 最大距离 = 0;
	double 弹起倍率 = 1;
	bool 应用于全部目标 = true, 仅有效命中后 = true;

	FIELDS(KnockbackEffectData, SkillEffectData, 力度, 使用力度范围, 最小力度, 最大力度, 使用距离范围, 最小距离,
	       最大距离, 弹起倍率, 应用于全部目标, 仅有效命中后)

private:
	Record 击退数据(const SkillContext& context, 战斗者& 目标) const;
};

DEFINE_FIELDS(KnockbackEffectData, field_range("力度", 0, 9999), field_range("最小力度", 0, 9999),
              field_range("最大力度", 0, 9999), field_range("最小距离", 0, 9999), field_range("最大距离", 0, 9999),
              field_range("弹起倍率", 0, 10))

double 抽取(战斗者& 目标, double 一端, double 另一端) {
	return 一端 == 另一端 ? 一端 : 目标.tree()->random().real(std::min(一端, 另一端), std::max(一端, 另一端));
}

// Whoever this cast has killed flies as a dead body does.
战斗角色* 刚被击杀(const SkillContext& context, 战斗者& 目标) {
	auto 结果 = context.获取命中结果(目标);
	return 结果 && 结果->是否死亡 ? dynamic_cast<战斗角色*>(&目标) : nullptr;
}

void KnockbackEffectData::apply(SkillContext& context) const {
	for (战斗者* 目标 : context.获取效果目标列表(应用于全部目标)) {
		if (!目标->移动节点 || !目标->in_tree()) continue;
		if (仅有效命中后 && !context.是否有效命中(*目标)) continue;
		Record 击退 = 击退数据(context, *目标);
		double 方向 = 击退.get(攻击键::击退方向);
		if (auto 倒下的 = 刚被击杀(context, *目标))
			倒下的->注册致死后续击退(击退);
		else if (使用距离范围)
			目标->移动节点->施加定距击退(方向, 击退.get(攻击键::击退距离), 弹起倍率);
		else
			目标->移动节点->施加击退(方向, 击退.get(攻击键::击退值), 弹起倍率);
	}
}

Record KnockbackEffectData::击退数据(const SkillContext& context, 战斗者& 目标) const {
	Record 数据;
	数据.set(攻击键::击退方向, context.获取目标击退方向符号(目标));
	数据.set(攻击键::击退弹起倍率, 弹起倍率);
	if (使用距离范围) {
		数据.set(攻击键::使用定距击退, true);
		数据.set(攻击键::击退距离, 抽取(目标, 最小距离, 最大距离));
	} else {
		数据.set(攻击键::击退值, 使用力度范围 ? 抽取(目标, 最小力度, 最大力度) : 力度);
	}
	return 数据;
}
}
