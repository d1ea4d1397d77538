#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/event_planning/编排条目.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/当前事件.h"
#include "engine/core/object.h"
#include "engine/core/value.h"

class MonsterBountyEventData;
class Node;
class Node2D;

// A bounty on a fight. 类型 says how the fight becomes harder.
struct 战斗悬赏约定 {
	Id 类型;
	Res<MonsterBountyEventData> 配置;
	explicit operator bool() const { return !类型.empty() && 配置; }
};

// What the run remembers about one kind of extra event, the shop or the forge.
struct 后期经济辅助 {
	bool 已安插 = false, 已关闭 = false;
	int 最后判定索引 = -1;
};

// The state of a run's events, which the parts of the event driver share.
struct 事件运行状态 {
	// --- The driver
	Ref<Node> 当前场景;         // the last scene that the driver has noticed
	std::uint64_t 场景令牌 = 0; // increased when a scene or event is given up; waits with an older token then end
	Res<EncounterEventResource> 当前事件;
	int 当前事件运行序号 = 0;
	std::optional<事件运行上下文> 上下文;
	Ref<Node> 当前事件场景节点; // the root of a running station or chest; 调试停止当前事件 frees it

	// --- Fights
	std::vector<Ref<Node2D>> 当前事件敌人; // in the order in which they joined the event
	bool 当前事件已交战 = false, 敌人已全部登场 = false;

	// --- The plan
	std::vector<Res<EncounterEventResource>> 本局事件序列; // empty: the fixed list is played
	std::vector<编排条目> 本局事件编排条目;
	Value 本局事件编排快照; // a summary of how the plan was made
	Id 当前编排阶段标识;
	int 当前编排阶段索引 = -1;
	int 当前事件索引 = -1, 下一检查点事件索引 = 0; // a restored run goes on with 下一检查点事件索引
	int 调试强制下一事件索引 = -1;

	// --- The extra shop and forge late in a run
	后期经济辅助 后期商店, 后期熔炉;
	Id 待执行后期经济事件类型; // "shop" or "forge" while such an event waits to be played
	int 待执行后期经济事件目标索引 = -1;
	std::int64_t 待执行后期经济事件种子 = 0;

	// --- Bounties
	战斗悬赏约定 下一场战斗悬赏, 当前战斗悬赏;

	// --- The guarantee of red items
	bool 本局曾获得红色圣遗物 = false, 本局曾获得红色奇迹物 = false;
};
