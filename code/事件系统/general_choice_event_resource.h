#pragma once
#include "code/事件系统/station_event_resource.h"

class GeneralEventData;
class PackedScene;

// Something at the roadside that tells a short story and offers a choice.
class GeneralChoiceEventResource : public StationEventResource {
public:
	GeneralChoiceEventResource() { 事件类型 = EventType::GENERAL_CHOICE; }
	bool 是否有效() const override;
	std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const override;

	Res<PackedScene> 通用事件场景;
	Res<GeneralEventData> 通用事件配置;

	FIELDS(GeneralChoiceEventResource, StationEventResource, 通用事件场景, 通用事件配置)
};
