#pragma once
#include "code/技能系统/skill_data.h"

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
