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

// Rest stations, shops, core altars, forges and choice events: puts one ahead of the party and waits until it is done.
class 站点执行 {
public:
	explicit 站点执行(Event_system& 系统) : _系统(系统) {}

	// Plays the current event, which the caller begins and completes. False when it was cut short or went wrong; what
	// it has opened or held is then let go of already.
	Task<bool> 执行(Res<StationEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);
	// What the current event is about, just inside the view's right edge and at some distance from the party. Null
	// where there is no such thing, or no party.
	Node2D* 放到队伍前方(std::unique_ptr<Node2D> 节点, const PlacedEventResource& 事件资源, Vec2 默认缩放);
	// Enemies join the current event, which is a choice event. True when all are dead and paid for.
	Task<bool> 执行伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表);

private:
	void 打开界面(const 站点种类& 种类, Node2D& 角色, 站点控制器& 控制器) const;
	Task<bool> 等待完成(const 站点种类& 种类, Ref<站点控制器> 控制器, std::uint64_t 场景令牌);

	Event_system& _系统;
};
