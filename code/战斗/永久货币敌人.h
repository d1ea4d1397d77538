#pragma once
#include "engine/core/fields.h"

// Decides how much permanent currency an enemy drops.
enum class 永久货币敌人类型枚举 : std::uint8_t { 普通敌人, 精英敌人, 中期Boss, 后期Boss };
ENUM_NAMES(永久货币敌人类型枚举, 普通敌人, 精英敌人, 中期Boss, 后期Boss)

// Implemented by enemies.
class 永久货币敌人 {
public:
	virtual ~永久货币敌人() = default;
	virtual 永久货币敌人类型枚举 获取永久货币敌人类型() const = 0;
	bool 是Boss() const { return 获取永久货币敌人类型() >= 永久货币敌人类型枚举::中期Boss; }
	// False for summoned enemies.
	virtual bool 可掉落永久货币() const { return true; }
};
