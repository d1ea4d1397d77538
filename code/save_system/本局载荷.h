#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// The little that SaveManager itself knows of a checkpoint's content; the rest belongs to the parts of the run.

constexpr std::int64_t 当前本局存档版本 = 4;

// Brings a checkpoint of an older version to the present one.
操作结果 迁移本局载荷(Value& 载荷);
// Whether the saved heroes can be put into a battle.
操作结果 校验待恢复队伍(const Value& 载荷);
