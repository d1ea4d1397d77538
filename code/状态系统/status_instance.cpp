/*
 * Builds what a status hands to other code: a snapshot of its state, and the attack record for
 * damage that it does itself.
 */
#include "code/状态系统/status_instance.h"
#include "code/战斗/stats.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/状态系统/来源状态.h"

状态上下文::状态上下文(const SkillContext* 技能) : 技能效果倍率(技能 ? 技能->获取通用技能效果倍率() : 1) {}

状态快照 StatusInstance::获取快照() const {
	return {状态数据, 运行时标识, 当前层数, std::max(剩余时间, 0.0), std::max(总持续时间, 0.0)};
}

Record StatusInstance::状态伤害(double 伤害, Id 攻击类型, Id 状态标识) const {
	auto 角色 = 获取来源<Node>();
	Record 攻击;
	攻击.set(攻击键::基础伤害, 伤害);
	攻击.set(攻击键::固定最终伤害, 伤害);
	攻击.set(攻击键::击退值, 0);
	攻击.set(攻击键::暴击伤害倍率, 1);
	攻击.set(攻击键::攻击类型, 攻击类型);
	攻击.set(攻击键::来源状态, 状态标识);
	攻击.set(攻击键::攻击者, 角色);
	// If the source is gone or isn't a Node, both the attacker and his Stats are null, but the
	// damage stays the same.
	攻击.set(攻击键::攻击者属性, 角色 ? 角色->child<Stats>("Stats") : nullptr);
	for (auto 开关 : {攻击键::忽略闪避, 攻击键::禁止暴击, 攻击键::忽略最终伤害倍率, 攻击键::不触发无敌帧})
		攻击.set(开关, true);
	return 攻击;
}
