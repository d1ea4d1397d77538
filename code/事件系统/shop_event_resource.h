/*
 * Ties a shop event to its station and its stock rules.
 */
#pragma once
#include "code/事件系统/station_event_resource.h"

class ShopStageProfileData;
class StationCombinationData;

class ShopEventResource : public StationEventResource {
public:
	ShopEventResource() { 事件类型 = EventType::SHOP; }
	bool 是否有效() const override;
	std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const override;

	Res<StationCombinationData> 商店组合资源;
	/* Must be set and valid itself, or the whole event is invalid. */
	Res<ShopStageProfileData> 商店概率配置;

	FIELDS(ShopEventResource, StationEventResource, 商店组合资源, 商店概率配置)
};
