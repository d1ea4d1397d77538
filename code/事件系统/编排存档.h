#pragma once
#include "code/event_planning/event_sequence_planner.h"
#include "code/事件系统/事件运行状态.h"

class Resources;

// The plan's section of a checkpoint, which also holds what else the run's events must remember.

Value 写出编排摘要(const 编排结果& 编排); // how a plan came about; the section begins with it
Value 写出编排存档(const 事件运行状态& 状态, const Res<EventDifficultyProfileData>& 难度, Id 难度标识);
// Answers the first fault, which is logged with its place. The rest of the state stays as it is.
操作结果 读出编排存档(const Value& 存档, Resources& 资源, 事件运行状态& 状态, Res<EventDifficultyProfileData>& 难度);

// Where an entry of data/ lies now that an older version has saved.
std::string 迁移旧事件资源路径(std::string 路径);
