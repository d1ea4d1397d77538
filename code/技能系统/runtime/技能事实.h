#pragma once
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_data.h"

// Facts that skills report to their hero's core. The charge rules of skills refer to them by these ids.
namespace SkillFactIds {
// --- Reported by casts
inline constexpr Id ACTIVE_VALID_HIT = "active_valid_hit";   // a hit has done damage
inline constexpr Id GUARD_STARTED = "guard_started";         // a guard window has opened
inline constexpr Id GUARD_INTERCEPTED = "guard_intercepted"; // a guard window or a dodge has stopped its first attack
inline constexpr Id BUFF_APPLIED = "buff_applied";
inline constexpr Id PERIODIC_HEAL = "periodic_heal";
inline constexpr Id HEAL_NO_EFFECT = "heal_no_effect"; // the target had full health

// --- Reported by casts and by passives
inline constexpr Id ACTUAL_HEAL = "actual_heal";

// --- Reported by passives
inline constexpr Id PASSIVE_TRIGGER = "passive_trigger";
inline constexpr Id REENGAGED = "reengaged";
inline constexpr Id EXTRA_LOOT_TRIGGERED = "extra_loot_triggered";
inline constexpr Id ARMOR_GAIN_AMPLIFIED = "armor_gain_amplified";

// True for attacks that must not charge a core: attacks by cores themselves, and attacks marked with 禁止核心充能.
inline bool 是否核心来源攻击(const Record& 攻击数据) {
	return 攻击数据.get(攻击键::来源系统) == 攻击来源::核心 || 攻击数据.get(攻击键::禁止核心充能);
}
}

// A fact that a skill reports to its hero's core.
struct 技能事实 {
	const SkillData* 技能 = nullptr;
	int 技能等级 = 1;
	bool 来自被动 = false; // true: `编号` is the id of a passive's event; false: `编号` is the id of a cast
	int 编号 = 0;
	Id 事实标识;      // one of SkillFactIds
	Id source_system; // the effect that reports it
	bool 禁止核心充能 = false;
};

// The event that triggered a passive. A skill's board shows the same event only once.
struct 视觉触发键 {
	enum class 种类 : std::uint8_t { 帧, 遭遇, 施法, 普攻, 敌人 };
	种类 属于 = 种类::帧; // by default, at most one trigger is shown for each fixed step
	std::uint64_t 编号 = 0;
	bool operator==(const 视觉触发键&) const = default;
};
