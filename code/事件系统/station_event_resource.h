#pragma once
#include "code/事件系统/encounter_event_resource.h"

class Node2D;
class 站点根节点;
struct 事件运行上下文;

// An event that stands ahead of the party as something to walk up to.
class PlacedEventResource : public EncounterEventResource {
public:
	Vec2 位置偏移; // from the place that the driver finds for it
	Vec2 缩放{1, 1};
	Id 生成后节点名;
	double 屏幕右边距 = 64; // how far inside the view's right edge it stands

	FIELDS(PlacedEventResource, EncounterEventResource, 位置偏移, 缩放, 生成后节点名, 屏幕右边距)
};

// One at which the party stops, and which goes once it is left behind.
class StationEventResource : public PlacedEventResource {
public:
	// What stands there, outside of the tree still; null where it cannot be made. Each kind makes its own.
	virtual std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const;

	double 后方释放距离 = 900;

	FIELDS(StationEventResource, PlacedEventResource, 后方释放距离)
};
