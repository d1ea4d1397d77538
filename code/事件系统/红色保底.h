#pragma once
#include "engine/core/id.h"

class Event_system;

// Sees to it that a run offers red relics and miracle items, and knows what a difficulty does not have.
class 红色保底 {
public:
	explicit 红色保底(Event_system& 系统) : _系统(系统) {}

	// --- What Event_system passes on
	bool 是否难度排除物品(Id 物品标识) const;

private:
	Event_system& _系统;
};
