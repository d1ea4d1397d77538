#pragma once
#include "code/event_planning/event_sequence_planner.h"
#include "code/事件系统/事件运行状态.h"

class Resources;

// Writes and reads the plan's section of a checkpoint. The section also contains the state of the run's events.

Value 写出编排摘要(const 编排结果& 编排); // a summary of how a plan was made; the section contains it
Value 写出编排存档(const 事件运行状态& 状态, const Res<EventDifficultyProfileData>& 难度, Id 难度标识);
// Returns the first error, which is also logged. Fields of 状态 that aren't in a checkpoint stay as they are.
操作结果 读出编排存档(const Value& 存档, Resources& 资源, 事件运行状态& 状态, Res<EventDifficultyProfileData>& 难度);

// The present path of a resource whose path was saved by an older version.
std::string 迁移旧事件资源路径(std::string 路径);
