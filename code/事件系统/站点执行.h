#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"

class EncounterSpawnEntry;
class Event_system;
class Node2D;
class PlacedEventResource;
class StationEventResource;
class 站点控制器;
struct 站点种类;

// Plays rest stations, shops, core altars, forges and choice events: puts the station ahead of the party and waits
// until the party is done with it.
class 站点执行 {
public:
	explicit 站点执行(Event_system& 系统) : _系统(系统) {}

	// Plays the current event; the caller must begin and complete the event. Returns false if the event was broken off
	// or has failed. In both cases the panel has been closed, and the hero can walk again.
	Task<bool> 执行(Res<StationEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);
	// Puts the current event's chest or station just inside the view's right edge, at some distance from the party.
	// Returns null if 节点 is null or if there is no hero.
	Node2D* 放到队伍前方(std::unique_ptr<Node2D> 节点, const PlacedEventResource& 事件资源, Vec2 默认缩放);
	// Adds enemies to the current event, which is a choice event. True when all are dead and their rewards are settled.
	Task<bool> 执行伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表);

private:
	void 打开界面(const 站点种类& 种类, Node2D& 角色, 站点控制器& 控制器) const;
	Task<bool> 等待完成(const 站点种类& 种类, Ref<站点控制器> 控制器, std::uint64_t 场景令牌);

	Event_system& _系统;
};
