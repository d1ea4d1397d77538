#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"

class Event_system;
class Node2D;
class StationEventResource;

// Rest stations, shops, core altars, forges and choice events: puts one ahead of the party and waits until it is done.
class 站点执行 {
public:
	explicit 站点执行(Event_system& 系统) : _系统(系统) {}

	// Plays the current event, which the caller begins and completes. False when it was cut short or went wrong; what
	// it has opened or held is then let go of already.
	Task<bool> 执行(Res<StationEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);

private:
	Event_system& _系统;
};
