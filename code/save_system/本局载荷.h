#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// SaveManager looks into a checkpoint only with these functions. Everything else in it is read by the nodes that own
// its sections.

constexpr std::int64_t 当前本局存档版本 = 4;

// Converts a checkpoint of an older version to the present version.
操作结果 迁移本局载荷(Value& 载荷);
// Fails if the saved heroes can't be put into a battle.
操作结果 校验待恢复队伍(const Value& 载荷);
