#pragma once
#include "code/事件系统/当前事件.h"

class 物品定义;

// The chance that an event must offer a red item, and the kinds of red items that the run hasn't had yet.
struct 红色品质保底配置 {
	double probability = 0;
	bool enabled() const { return probability > 0; }
	bool missing_relic = true, missing_miracle = true;

	Id stage_id;
	int stage_index = -1, stage_event_index = -1, stage_event_count = 0;
	double stage_progress = 0; // 0 at the stage's first event, 1 at its last
};

// Makes sure that each run is offered red relics and red miracle items. The event driver implements this.
class 红色品质保底 {
public:
	virtual ~红色品质保底() = default;
	// The backpack must call this for each item that it gets, also for relics that go straight to a hero.
	virtual void 记录本局实际获得物品(const 物品定义& 物品) = 0;
	// For chests and shops, which draw their items themselves. Without 事件上下文, the running event's context is used.
	virtual 红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文 = {}) = 0;
};
