/*
 * Holds one pending action, a skill's cast or a core's action, until the clip commits it;
 * preparing one discards the other.
 */
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/核心控制器.h"

DEFINE_FIELDS(SkillReleaseNode, field_operation<&SkillReleaseNode::take_effect>("take_effect"))

void SkillReleaseNode::准备释放技能(SkillCaster& 技能释放器, int 施法编号, bool 是否追加释放) {
	_待释放 = {.释放器 = 技能释放器, .施法编号 = 施法编号, .是否追加 = 是否追加释放};
}

void SkillReleaseNode::准备释放核心动作(核心控制器& 核心, int 动作令牌) {
	_待释放 = {.核心 = &核心, .动作令牌 = 动作令牌};
}

void SkillReleaseNode::take_effect() {
	// Emptied before the commit, so that an action prepared during it survives.
	auto 这次 = std::exchange(_待释放, {});
	if (auto 核心 = 这次.核心.get())
		核心->提交核心动作(这次.动作令牌);
	else if (auto 释放器 = 这次.释放器.get())
		释放器->提交技能效果(这次.施法编号, 这次.是否追加);
}
