#pragma once
#include "code/事件系统/station_event_resource.h"

class CoreAltarProfileData;
class PackedScene;

class CoreAltarEventResource : public StationEventResource {
public:
	CoreAltarEventResource() { 事件类型 = EventType::CORE_ALTAR; }
	bool 是否有效() const override;
	std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const override;

	Res<PackedScene> 核心祭坛场景;
	Res<CoreAltarProfileData> 核心祭坛选择配置;

	FIELDS(CoreAltarEventResource, StationEventResource, 核心祭坛场景, 核心祭坛选择配置)
};
