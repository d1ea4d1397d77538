#pragma once
#include "code/事件系统/当前事件.h"

class 物品定义;

// The chance that an event offers a red item for sure, and the kinds of which the run has had none yet.
struct 红色品质保底配置 {
	double probability = 0;
	bool enabled() const { return probability > 0; }
	bool missing_relic = true, missing_miracle = true;

	Id stage_id;
	int stage_index = -1, stage_event_index = -1, stage_event_count = 0;
	double stage_progress = 0; // 0 at the stage's first event, 1 at its last
};

// Sees to it that a run comes upon red relics and miracle items; the event driver offers it.
class 红色品质保底 {
public:
	virtual ~红色品质保底() = default;
	// To be called by the backpack for each item that it gets, also for relics that go straight to a hero.
	virtual void 记录本局实际获得物品(const 物品定义& 物品) = 0;
	// For chests and shops, which draw their items themselves. Without 事件上下文, that of the running event is used.
	virtual 红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文 = {}) = 0;
};
