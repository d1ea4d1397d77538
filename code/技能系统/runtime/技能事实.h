#pragma once
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_data.h"

// What skills tell their hero's core that they have done. The charge rules of skills name these.
namespace SkillFactIds {
// --- Of casts
inline constexpr Id ACTIVE_VALID_HIT = "active_valid_hit";   // a hit did damage
inline constexpr Id GUARD_STARTED = "guard_started";         // a guard window opened …
inline constexpr Id GUARD_INTERCEPTED = "guard_intercepted"; // … or a dodge or a window stopped an attack
inline constexpr Id BUFF_APPLIED = "buff_applied";
inline constexpr Id PERIODIC_HEAL = "periodic_heal";
inline constexpr Id HEAL_NO_EFFECT = "heal_no_effect"; // nobody was hurt

// --- Of both
inline constexpr Id ACTUAL_HEAL = "actual_heal";

// --- Of passives
inline constexpr Id PASSIVE_TRIGGER = "passive_trigger";
inline constexpr Id REENGAGED = "reengaged";
inline constexpr Id EXTRA_LOOT_TRIGGERED = "extra_loot_triggered";
inline constexpr Id ARMOR_GAIN_AMPLIFIED = "armor_gain_amplified";

// A core made this attack, or it may charge none: cores would feed themselves.
inline bool 是否核心来源攻击(const Record& 攻击数据) {
	return 攻击数据.get(攻击键::来源系统) == 攻击来源::核心 || 攻击数据.get(攻击键::禁止核心充能);
}
}

// A skill tells its hero's core that it has done something.
struct 技能事实 {
	const SkillData* 技能 = nullptr;
	int 技能等级 = 1;
	bool 来自被动 = false; // then the number is that of an event, else that of a cast
	int 编号 = 0;
	Id 事实标识;      // of SkillFactIds
	Id source_system; // which effect says so
	bool 禁止核心充能 = false;
};

// What a passive has reacted to. Its board shows each of these once for a skill.
struct 视觉触发键 {
	enum class 种类 : std::uint8_t { 帧, 遭遇, 施法, 普攻, 敌人 };
	种类 属于 = 种类::帧; // by default at most once in a step
	std::uint64_t 编号 = 0;
	bool operator==(const 视觉触发键&) const = default;
};
