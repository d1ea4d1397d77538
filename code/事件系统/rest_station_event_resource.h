#pragma once
#include "code/事件系统/station_event_resource.h"

class StationCombinationData;

class RestStationEventResource : public StationEventResource {
public:
	RestStationEventResource() { 事件类型 = EventType::REST_STATION; }
	bool 是否有效() const override;

	Res<StationCombinationData> 休息站组合资源;

	FIELDS(RestStationEventResource, StationEventResource, 休息站组合资源)
};
