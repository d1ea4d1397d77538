/*
 * Describes a rest stop, which needs just one resource.
 */
#pragma once
#include "code/事件系统/station_event_resource.h"

class StationCombinationData;

class RestStationEventResource : public StationEventResource {
public:
	RestStationEventResource() { 事件类型 = EventType::REST_STATION; }
	bool 是否有效() const override;
	std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const override;

	/* While this is null or itself invalid, 是否有效 returns false. */
	Res<StationCombinationData> 休息站组合资源;

	FIELDS(RestStationEventResource, StationEventResource, 休息站组合资源)
};
