#pragma once
#include "code/事件系统/station_event_resource.h"

class ShopStageProfileData;
class StationCombinationData;

class ShopEventResource : public StationEventResource {
public:
	ShopEventResource() { 事件类型 = EventType::SHOP; }
	bool 是否有效() const override;

	Res<StationCombinationData> 商店组合资源;
	Res<ShopStageProfileData> 商店概率配置; // a shop gets by without one

	FIELDS(ShopEventResource, StationEventResource, 商店组合资源, 商店概率配置)
};
