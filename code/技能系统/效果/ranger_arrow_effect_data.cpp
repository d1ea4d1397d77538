#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_arrow_runner.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/ranger_skill_arrow.h"
#include "code/技能系统/runtime/技能姿势.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/投射物池.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(RangerArrowDamageEffectData, field_range("已标记追加倍率", 0, 5))
DEFINE_FIELDS(RangerArrowEffectData, field_range("箭数", 1, 20), field_range("箭间隔", 0.05, 3),
              field_range("伤害倍率", 0, 20), field_range("最大贯穿目标", 1, 20), field_range("飞行速度", 50, 3000),
              field_range("最大射程", 50, 2000), field_range("散射副箭倍率", 0, 5))

// --- Damage

Record RangerArrowDamageEffectData::_build_attack_data(const SkillContext& context, const 战斗者& target) const {
	auto& 数据 = context.effect_data;
	auto 控制器 = context.caster ? RangerCombatController::查找(*context.caster) : nullptr;
	bool 是猎物 = 控制器 && 控制器->获取有效标记目标() == &target;
	double 倍率 = 数据.ranger_damage_ratio + (是猎物 ? 已标记追加倍率 : 0);
	Record 普攻 = 数据.ranger_snapshot ? 数据.ranger_snapshot->攻击数据 : Record();

	Record 攻击 = DamageEffectData::_build_attack_data(context, target);
	攻击.set(攻击键::基础伤害, 普攻.get(攻击键::基础伤害) * 倍率);
	攻击.set(攻击键::暴击伤害倍率, 普攻.get(攻击键::暴击伤害倍率, 2));
	攻击.set(攻击键::破甲率加成, 普攻.get(攻击键::破甲率加成));
	攻击.set(攻击键::暴击率加成, 普攻.get(攻击键::暴击率加成));
	攻击.set(攻击键::来源系统, 数据.ranger_source);
	攻击.set(攻击键::游侠技能箭, true);
	攻击.set(攻击键::段号, 数据.ranger_segment);
	攻击.set(攻击键::远程投掷物伤害, true);
	攻击.set(攻击键::跳过装备命中特效, true);
	攻击.set(攻击键::阻断被动触发, 数据.ranger_additional);
	攻击.set(攻击键::禁止核心充能, 数据.ranger_additional || 数据.禁止核心充能);
	return 攻击;
}

// --- Arrows

操作结果 RangerArrowEffectData::检查施放条件(const 战斗者& 施法者, double) const {
	auto 控制器 = RangerCombatController::查找(施法者);
	return 控制器 && 控制器->获取弓控制器() ? 操作结果() : 失败("no_bow", "没拿弓，射不了箭");
}

void RangerArrowEffectData::apply(SkillContext& context) const {
	auto 角色 = context.caster.alive();
	auto 控制器 = 角色 ? RangerCombatController::查找(*角色) : nullptr;
	if (!控制器 || !控制器->获取弓控制器() || !仍存活(角色) || !context.effect_data.ranger_snapshot) return;
	if (!箭场景 || !命中伤害 || !箭队列场景) return;
	// A cast shoots these arrows only once, even if the effect is applied again.
	Key<bool> 已射出(Id("ranger_effect_" + std::to_string(object_id())));
	if (context.effect_data.数值.get(已射出)) return;
	context.effect_data.数值.set(已射出, true);

	auto 队列 = 箭队列场景->make<RangerArrowRunner>();
	if (!队列) return;
	auto& 新的 = 角色->parent()->add(std::move(队列));
	控制器->登记临时节点(新的);
	新的.初始化(context, *this, *控制器);
}

void RangerArrowEffectData::发射单箭(RangerCombatController& 控制器, const SkillContext& context,
                                     const 单箭& 这支) const {
	auto 角色 = 控制器.主人();
	auto 弓 = 控制器.获取弓控制器();
	auto& 快照 = context.effect_data.ranger_snapshot;
	if (!角色 || !弓 || !快照 || !命中伤害 || !箭场景) return;
	auto 实例 = 投射物池::取出(控制器, 箭场景);
	if (!dynamic_cast<RangerSkillArrow*>(实例.get())) return;
	auto& 箭 = static_cast<RangerSkillArrow&>(角色->parent()->add(std::move(实例)));
	控制器.登记临时节点(箭);
	箭.set_scale({弓->投射物缩放倍率, 弓->投射物缩放倍率});

	// --- The flight: straight at the target, or horizontal if 躯干高度平射 is on
	HurtBox* 受击框 = 这支.目标 ? 这支.目标->受击框.get() : nullptr;
	double 朝向 = 快照->ranger_aimed_lock ? 快照->ranger_locked_facing : context.direction.x;
	Vec2 前方{朝向 < 0 ? -1.0 : 1.0, 0}, 起点 = 弓->获取技能箭发射位置();
	Vec2 瞄准 = 弓->获取技能箭瞄准位置(受击框).value_or(起点 + 前方 * 最大射程), 路 = 瞄准 - 起点;
	Vec2 方向 = 路 == Vec2() ? 前方 : 路.normalized();
	double 距离 = 最大贯穿目标 > 1 ? 最大射程 : std::min(路.length(), 最大射程);
	if (躯干高度平射 && 受击框) {
		// A target in the air will come down, and enemies behind him are on the ground. So aim only a little higher
		// than if he stood there, just high enough for a slime's hop.
		constexpr double 最多抬高 = 16;
		double 离地 = 角色->world_position().y - 这支.目标->world_position().y;
		方向 = {瞄准.x < 角色->world_position().x ? -1.0 : 1.0, 0};
		Vec2 箭尖 = Transform::from({}, 方向.angle(), 箭.scale()).basis(箭.箭尖局部偏移);
		// An enemy can stand nearer than the bow. Then the arrow starts farther back, so that it doesn't fly past him.
		起点.x -= 方向.x * std::max((起点.x + 箭尖.x - 瞄准.x) * 方向.x, 0.0);
		起点.y = 瞄准.y + std::max(离地 - 最多抬高, 0.0) - 箭尖.y;
	}

	// --- The arrow's context
	战斗者* 目标列表[] = {这支.目标};
	SkillContext 箭上 = context.新目标({目标列表, 这支.目标 ? 1u : 0u});
	箭上.effect_data.ranger_damage_ratio = 这支.倍率;
	箭上.effect_data.ranger_segment = 这支.段号;
	箭上.effect_data.ranger_additional = 这支.追加;
	箭上.effect_data.ranger_source = 来源系统;
	箭.初始化技能箭(箭上, *this, 控制器);

	auto 尾迹 = 弓->获取箭矢尾迹场景();
	箭.初始化投射物({.发射者 = 角色,
	                 .目标节点 = 这支.目标,
	                 .目标受击区域 = 受击框,
	                 .起点 = 起点,
	                 .目标位置 = 起点 + 方向 * 距离,
	                 .武器尾迹场景 = 尾迹 ? 尾迹 : 粒子尾迹场景,
	                 .初始速度 = 方向 * 飞行速度,
	                 .飞行重力 = 0,
	                 .最大飞行时间 = std::max(距离 / 飞行速度, 0.05),
	                 .兜底地面Y = 角色->world_position().y + 8});
	if (auto 姿势 = 角色->child<技能姿势>("技能姿势")) 姿势->放弦();
	if (这支.放弦声) 播放音效(控制器, "SFX_WEAPON_BOW_RELEASE", 起点, 0, 0.03, 35);
}
