/*
 * Shared helpers for the effects of cores: they show and end visuals, play sounds, build the
 * attack record of a core's hit and stun a target. They keep no state; the caller supplies the
 * fighters and holds on to any lasting visual.
 */
#include "code/技能系统/core_effect_data.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/特效/核心特效.h"
#include "code/状态系统/状态管理器.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CoreEffectData)

Node2D* CoreEffectData::播放核心表现(const Res<SkillVfxData>& 表现, 战斗者& 施法者, 战斗者* 目标, Vec2 世界位置) {
	auto 生成器 = singleton<特效生成器>(施法者);
	if (!表现 || !生成器) return nullptr;
	SkillContext context(&施法者, {&目标, 目标 ? 1u : 0u}, nullptr);
	// A zero position means that none was given, so the context keeps its own.
	if (世界位置 != Vec2()) context.hit_position = 世界位置;
	Vec2 路程 = context.hit_position - context.cast_position;
	// A zero vector can't be normalized, so the visual then points right.
	context.direction = 路程 == Vec2() ? Vec2{1, 0} : 路程.normalized();
	return 生成器->spawn_vfx(*表现, context);
}

void CoreEffectData::清理持续核心表现(const Ref<Node2D>& 特效) {
	// A 核心特效 is told to end by itself; other nodes are simply freed. One that is already gone
	// needs nothing.
	auto 仍在 = 特效.alive();
	if (auto 持续的 = dynamic_cast<核心特效*>(仍在))
		持续的->结束核心特效();
	else if (仍在)
		仍在->free_later();
}

void CoreEffectData::播放核心音效(战斗者& 施法者, Id 音效标识, Vec2 位置, double 随机音高范围, int 最小间隔毫秒) {
	播放音效(施法者, 音效标识, 位置, 0, 随机音高范围, 最小间隔毫秒);
}

普攻数值 CoreEffectData::普通攻击(const 战斗者& 施法者) {
	// Fighters without values for a normal attack count as having a base damage of 10.
	return 获取普攻数值(施法者).value_or(普攻数值{.基础伤害 = 10});
}

Record CoreEffectData::核心攻击数据(战斗者& 施法者, double 基础伤害, Id 攻击类型) {
	Record 攻击;
	攻击.set(攻击键::基础伤害, std::max(基础伤害, 0.0));
	攻击.set(攻击键::击退值, 0);
	攻击.set(攻击键::攻击类型, 攻击类型);
	攻击.set(攻击键::来源系统, 攻击来源::核心);
	// Marks the hit as one that must not charge a core, or the effect could help to refill the
	// core that started it.
	攻击.set(攻击键::禁止核心充能, true);
	攻击.set(攻击键::阻断被动触发, true);
	// Hit even enemies who are still invincible after another hit, because the core strikes only once.
	攻击.set(攻击键::忽略无敌, true);
	攻击.set(攻击键::攻击者, 施法者);
	攻击.set(攻击键::攻击者属性, 施法者.属性节点);
	return 攻击;
}

void CoreEffectData::晕眩(战斗者& 目标, double 秒数, 战斗者& 施法者) {
	if (秒数 > 0 && 目标.属性节点)
		目标.属性节点->添加状态(施法者.tree()->resources().load("objects/状态/晕眩"), 秒数, &施法者);
}
