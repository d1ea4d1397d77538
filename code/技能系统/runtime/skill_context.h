#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/skill_data.h"

class SkillCaster;
struct 破甲连锁;

// The bow's numbers at the moment when a cast was paid for. They decide the damage of all the cast's arrows.
struct 弓技能快照 {
	Record 攻击数据; // the data of a normal attack with this bow

	// --- Chosen by the skill's target rule when the cast was paid for
	// True: all arrows of the cast fly at `ranger_locked_target` while he lives, else at whoever is in reach then.
	bool ranger_aimed_lock = false;
	Ref<战斗者> ranger_locked_target;
	double ranger_locked_facing = 1;
	Ref<战斗者> ranger_rapid_target; // the bow's target when the cast was paid for, or null
};

// The way of a dash, for effects that draw it.
struct 位移轨迹 {
	Vec2 start_position, end_position;
	Vec2 direction; // of length 1
	double distance = 0;
	Id phase; // only set for a tactical dodge: "backstep" or "counter"
};

// The way on which a gust of wind pulls a target.
struct 牵引轨迹 {
	Ref<战斗者> target;
	Vec2 start_position, end_position, visual_peak_position, direction;
	double distance = 0, lift_multiplier = 1;
};

// Data about one cast. All its effects and arrows get a copy, even those that start much later.
struct 技能效果数据 {
	// --- Of every cast
	int cast_uid = 0;          // 0: no cast; SkillCaster::获取施法记录 finds more data by this number
	int skill_slot_index = -1; // −1: it was not cast from a slot
	double actual_energy_cost = 0, actual_health_cost = 0;
	bool requires_weapon_animation = false; // the cast's clip is playing, and moves the weapon
	bool is_followup_cast = false, is_relic_echo = false;
	int followup_index = 0; // number of follow-ups before this one
	double skill_effect_multiplier = 1, healing_effect_multiplier = 1;
	bool 禁止核心充能 = false;
	std::shared_ptr<const 弓技能快照> ranger_snapshot; // null if the caster has no bow

	// --- Written by some effects, and read by later effects and by pictures of the cast
	double knockback_direction_override = 0; // > 0: push to the right, < 0: to the left, 0: away from the caster
	bool second_strike = false;
	std::optional<位移轨迹> rush_to_target, tactical_dodge, hunt_core_rush;
	std::vector<牵引轨迹> wind_pull;
	std::shared_ptr<破甲连锁> armor_break_chain; // shared by all targets of the cast

	// --- Of a single arrow
	double ranger_damage_ratio = 1;
	int ranger_segment = 1;
	bool ranger_additional = false;
	Id ranger_source = 攻击来源::游侠技能;

	// Numbers that one effect stores for a later one, under a name from the data, such as
	// "guard_counter_accumulated_damage".
	Record 数值;
};

// One application of a skill's effects: the caster, the targets, the result of each hit, and the cast's own data. An
// effect that continues after `apply` has returned keeps a copy, and makes a new context for later targets:
//
//     SkillContext 之后 = context.新目标(目标列表);
class SkillContext {
public:
	SkillContext() = default;
	SkillContext(战斗者* caster, std::span<战斗者* const> targets, Res<SkillData> skill_data, int level = 1);
	// A context for the same cast with other targets, everybody's current position, and no hit results yet.
	SkillContext 新目标(std::span<战斗者* const> targets) const;

	// The targets that still exist: all, or only the first one.
	std::vector<战斗者*> 获取效果目标列表(bool 作用于全部目标 = true) const;
	战斗者* target() const { return targets.empty() ? nullptr : targets.front().alive(); }
	Stats* 获取攻击者属性() const { return caster ? caster->属性节点.get() : nullptr; }
	SkillCaster* 释放器() const; // null if the caster has none
	// Returns the effect's own rule, 自己的. If that is null, returns the skill's rule, which may be null too.
	const TargetRuleData* 选用规则(const TargetRuleData* 自己的 = nullptr) const;
	double 获取目标击退方向符号(const 战斗者& 目标) const; // +1 or −1

	// --- Results of the hits
	void 记录命中结果(战斗者& 目标, const HitResult& 结果);
	const HitResult* 获取命中结果(const 战斗者& 目标) const; // null: not hit
	bool 是否有效命中(const 战斗者& 目标) const;             // he took damage
	bool 是否击杀(const 战斗者& 目标) const;                 // he died from that hit

	double 获取通用技能效果倍率() const { return std::max(effect_data.skill_effect_multiplier, 0.0); }
	double 获取治疗效果倍率() const { return std::max(effect_data.healing_effect_multiplier, 0.0); }

	Ref<战斗者> caster;
	std::vector<Ref<战斗者>> targets;
	Vec2 cast_position, hit_position; // where caster and first target stood when this context was made
	Vec2 direction{1, 0};             // unit vector from cast_position to hit_position
	Res<SkillData> skill_data;        // null for some effects of cores
	int skill_level = 1;
	技能效果数据 effect_data;

private:
	struct 命中 {
		ObjectId 目标;
		HitResult 结果;
	};
	std::vector<命中> _命中结果;
};

// The direction in which he looks: +1 is right, −1 left.
double 朝向符号(const 战斗者& 角色);
