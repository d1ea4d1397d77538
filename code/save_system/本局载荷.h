#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// The only functions of SaveManager that look into a checkpoint. The parts of the run read everything else in it.

constexpr std::int64_t 当前本局存档版本 = 4;

// Brings a checkpoint of an older version to the present one.
操作结果 迁移本局载荷(Value& 载荷);
// Fails if the saved heroes can't be put into a battle.
操作结果 校验待恢复队伍(const Value& 载荷);
