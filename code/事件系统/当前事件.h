#pragma once
#include "engine/core/record.h"

// Where an event stands in its run. Everything that belongs to the event gets a copy.
struct 事件运行上下文 {
	std::string run_id;
	std::string event_instance_id; // the same when the event is played again after a restore
	std::int64_t event_seed = 1;   // seed of all random draws in the event
	Id stage_id;
	int stage_index = -1;
	int stage_event_index = -1, stage_event_count = 0;
	int global_index = -1;
	bool is_debug = true; // started by a debug tool; such events don't count for the player's progress
	// "shop" or "forge" for an extra event, which comes before event number global_index. Empty for all other events.
	Id extra_event_type;
};

// The running event, as other systems see it. The event driver implements this.
class 当前事件 {
public:
	virtual ~当前事件() = default;
	// Empty between events.
	virtual std::optional<事件运行上下文> 获取当前事件运行上下文() const = 0;
};

// Identifies an enemy for the daily quest. The event driver writes this key into the store of each enemy. When an event
// is played again after a restore, its enemies get the same keys, so that no boss is counted twice.
inline constexpr Key<Id> 每日任务Boss键{"daily_task_boss_key"};
