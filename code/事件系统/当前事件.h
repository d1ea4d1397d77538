#pragma once
#include "engine/core/record.h"

struct 事件运行上下文 {
	std::string run_id;
	bool is_debug = true; // started by a debug tool, so it counts for nothing
};

// What others need to know of the event that is being run; the event driver offers it.
class 当前事件 {
public:
	virtual ~当前事件() = default;
	// Nothing between events.
	virtual std::optional<事件运行上下文> 获取当前事件运行上下文() const = 0;
};

// The event driver writes it into the store of each enemy. An event that is played again after a restore gives its
// enemies the same ones, so that nobody is counted twice.
inline constexpr Key<Id> 每日任务Boss键{"daily_task_boss_key"};
