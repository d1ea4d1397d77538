#pragma once
#include "code/事件系统/encounter_event_resource.h"

class Node2D;
class 站点根节点;
struct 事件运行上下文;

// An event that puts something on the road ahead of the party, such as a chest or a shop.
class PlacedEventResource : public EncounterEventResource {
public:
	Vec2 位置偏移; // added to the place that the event driver chooses
	Vec2 缩放{1, 1};
	Id 生成后节点名;
	double 屏幕右边距 = 64; // distance between the thing and the view's right edge

	FIELDS(PlacedEventResource, EncounterEventResource, 位置偏移, 缩放, 生成后节点名, 屏幕右边距)
};

// An event at whose station the party stops. The station is removed when the party has left it behind.
class StationEventResource : public PlacedEventResource {
public:
	// Makes the station's root node without adding it to the tree. Null if that is impossible.
	virtual std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const;

	double 后方释放距离 = 900;

	FIELDS(StationEventResource, PlacedEventResource, 后方释放距离)
};
