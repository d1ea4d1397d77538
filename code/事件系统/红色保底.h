#pragma once
#include "code/事件系统/红色品质保底.h"

class Event_system;

// Records whether this run has had red items, and computes the chance that the next event must offer one. Also tells
// which items the difficulty excludes.
class 红色保底 {
public:
	explicit 红色保底(Event_system& 系统) : _系统(系统) {}

	// Records all red items that the party has now. They still count as obtained after the party has lost them.
	void 同步本局红色物品持有状态();

	// --- Called by the functions of the same names in Event_system
	void 记录本局实际获得物品(const 物品定义& 物品);
	红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文);
	bool 是否难度排除物品(Id 物品标识) const;

private:
	Event_system& _系统;
};
