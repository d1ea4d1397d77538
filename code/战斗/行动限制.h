#pragma once
#include "engine/core/fields.h"

// What a fighter wants to do.
enum class 行动枚举 : std::uint8_t { 移动, 攻击, 施法 };

// What prevents the action. The names are shown in the log and in debug panels.
enum class 限制原因枚举 : std::uint8_t { 无, 死亡, 等待复活, 受控, 受伤, 事件, 失去目标, 击退, 位移 };
ENUM_NAMES(限制原因枚举, 无, 死亡, 等待复活, 受控, 受伤, 事件, 失去目标, 击退, 位移)

// What 战斗者::获取行动限制 returns: whether a fighter can't act now, and why.
struct 行动限制 {
	限制原因枚举 原因 = 限制原因枚举::无;
	Id 来源; // the id of the effect that prevents the action, if it has one

	explicit operator bool() const { return 原因 != 限制原因枚举::无; }
	// For the log and for debug panels, such as "受控 stunned".
	std::string 说明() const {
		std::string 文字 = enum_names(原因)[std::size_t(原因)].name.str();
		return 来源.empty() ? 文字 : 文字 + " " + 来源.str();
	}
};
