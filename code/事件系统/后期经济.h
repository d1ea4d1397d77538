#pragma once
#include "code/事件系统/当前事件.h"
#include "engine/core/resource.h"

class EncounterEventResource;
class Event_system;

// Puts an extra shop or forge into the late stage when the party has something to spend, each at most once in a run. An
// extra event that waits to be played is kept in 事件运行状态.
class 后期经济 {
public:
	explicit 后期经济(Event_system& 系统) : _系统(系统) {}

	// --- Called by the driver, in this order, before the planned event at an index
	// Decides whether an extra event comes. Returns true if something has changed that checkpoints save.
	bool 准备后期经济额外事件(int 下一事件索引);
	Res<EncounterEventResource> 加载待执行后期经济事件资源() const; // null if none waits
	事件运行上下文 创建后期经济额外事件上下文(int 目标索引) const;
	void 清除待执行后期经济事件(); // call after the event was played
	// Call if the event can't be played; the run then gets no other extra event of this kind
	void 关闭并清除待执行后期经济事件();

	void 重置后期经济事件状态(); // call when a new plan is made

private:
	Event_system& _系统;
};
