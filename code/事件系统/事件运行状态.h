#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/event_planning/编排条目.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/当前事件.h"
#include "engine/core/object.h"
#include "engine/core/value.h"

class Node;
class Node2D;

// The state of a run's events, which the parts of the event driver share. Each part says which of it it writes.
struct 事件运行状态 {
	// --- The driver
	std::uint64_t 场景令牌 = 0; // every wait of an event ends when it moves on
	Res<EncounterEventResource> 当前事件;
	int 当前事件运行序号 = 0;
	std::optional<事件运行上下文> 上下文;
	Ref<Node> 当前事件场景节点; // the root of a running station or chest

	// --- Fights
	std::vector<Ref<Node2D>> 当前事件敌人; // in the order in which they joined
	bool 当前事件已交战 = false;

	// --- The plan
	std::vector<Res<EncounterEventResource>> 本局事件序列; // empty: the fixed list is played
	std::vector<编排条目> 本局事件编排条目;
	Value 本局事件编排快照; // how the plan came about
	Id 当前编排阶段标识;
	int 当前编排阶段索引 = -1;
	int 当前事件索引 = -1, 下一检查点事件索引 = 0;
	int 恢复下一事件索引 = -1, 调试强制下一事件索引 = -1;

	// --- The guarantee of red items
	bool 本局曾获得红色圣遗物 = false, 本局曾获得红色奇迹物 = false;
};
