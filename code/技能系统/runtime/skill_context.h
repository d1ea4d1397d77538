#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/skill_data.h"

class SkillCaster;
struct 破甲连锁;

// The bow as it was when a cast was paid for: all arrows of the cast take their damage from it.
struct 弓技能快照 {
	Record 攻击数据; // of a normal attack

	// --- What the skill's target rule has chosen at that moment
	bool ranger_aimed_lock = false; // it holds on to its target, also when that is nobody
	Ref<战斗者> ranger_locked_target;
	double ranger_locked_facing = 1;
	Ref<战斗者> ranger_rapid_target; // whom the bow was shooting at, if anybody
};

// The way of a dash, for those who draw it.
struct 位移轨迹 {
	Vec2 start_position, end_position;
	Vec2 direction; // of length 1
	double distance = 0;
	Id phase; // of a tactical dodge: "backstep" or "counter"
};

// The way of somebody whom a wind pulls.
struct 牵引轨迹 {
	Ref<战斗者> target;
	Vec2 start_position, end_position, visual_peak_position, direction;
	double distance = 0, lift_multiplier = 1;
};

// What a cast knows about itself. It goes on to everything that the cast sets off, however much later.
struct 技能效果数据 {
	// --- Of every cast
	int cast_uid = 0;          // 0: none; the hero's SkillCaster knows more about it
	int skill_slot_index = -1; // −1: it was not cast from a slot
	double actual_energy_cost = 0, actual_health_cost = 0;
	bool requires_weapon_animation = false; // a clip leads the hero's weapon meanwhile
	bool is_followup_cast = false, is_relic_echo = false;
	int followup_index = 0; // how many follow-ups came before
	double skill_effect_multiplier = 1, healing_effect_multiplier = 1;
	bool 禁止核心充能 = false;
	std::shared_ptr<const 弓技能快照> ranger_snapshot; // null for those who shoot no bow

	// --- Of some kinds of effects, which hand them on to later effects and to what is seen
	double knockback_direction_override = 0; // its sign is where everybody is pushed; 0: away from the caster
	bool second_strike = false;
	std::optional<位移轨迹> rush_to_target, tactical_dodge, hunt_core_rush;
	std::vector<牵引轨迹> wind_pull;
	std::shared_ptr<破甲连锁> armor_break_chain; // one for the whole cast

	// --- Of a single arrow
	double ranger_damage_ratio = 1;
	int ranger_segment = 1;
	bool ranger_additional = false;
	Id ranger_source = 攻击来源::游侠技能;

	// Numbers that data name, such as "guard_counter_accumulated_damage": one effect leaves them for another.
	Record 数值;
};

// One application of a skill's effects: by whom, to whom, how it went with each, and what the cast knows about itself.
// It is a value. Who goes on after the call keeps a copy, and applies later effects with a context of its own:
//
//     SkillContext 之后 = context.新目标(目标列表);
class SkillContext {
public:
	SkillContext() = default;
	SkillContext(战斗者* caster, std::span<战斗者* const> targets, Res<SkillData> skill_data, int level = 1);
	// The same cast and its data, at other targets and from where everybody stands now. Nobody has been hit yet.
	SkillContext 新目标(std::span<战斗者* const> targets) const;

	// Those who are still there: all, or only the first if it is.
	std::vector<战斗者*> 获取效果目标列表(bool 作用于全部目标 = true) const;
	战斗者* target() const { return targets.empty() ? nullptr : targets.front().alive(); }
	Stats* 获取攻击者属性() const { return caster ? caster->属性节点.get() : nullptr; }
	SkillCaster* 释放器() const; // null where he has none
	// An effect's own rule, or where it has none, that of its skill; null where there is neither.
	const TargetRuleData* 选用规则(const TargetRuleData* 自己的 = nullptr) const;
	double 获取目标击退方向符号(const 战斗者& 目标) const; // +1 or −1

	// --- How the hits ended
	void 记录命中结果(战斗者& 目标, const HitResult& 结果);
	const HitResult* 获取命中结果(const 战斗者& 目标) const; // null: not hit
	bool 是否有效命中(const 战斗者& 目标) const;             // with damage
	bool 是否击杀(const 战斗者& 目标) const;                 // that hit left him dead

	double 获取通用技能效果倍率() const { return std::max(effect_data.skill_effect_multiplier, 0.0); }
	double 获取治疗效果倍率() const { return std::max(effect_data.healing_effect_multiplier, 0.0); }

	Ref<战斗者> caster;
	std::vector<Ref<战斗者>> targets;
	Vec2 cast_position, hit_position; // the latter of the first target
	Vec2 direction{1, 0};             // from one to the other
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

// Where he looks: +1 or −1.
double 朝向符号(const 战斗者& 角色);
