/*
 * Ties a forge event to its two resources, both of which 是否有效 requires.
 */
#pragma once
#include "code/事件系统/station_event_resource.h"

class MagicForgeStageProfileData;
class StationCombinationData;

class MagicForgeEventResource : public StationEventResource {
public:
	/* Code that looks for a planned forge compares this value, not the class. */
	MagicForgeEventResource() { 事件类型 = EventType::MAGIC_FORGE; }
	bool 是否有效() const override;
	std::unique_ptr<站点根节点> 创建站点(Node2D& 主角色, const 事件运行上下文& 上下文) const override;

	Res<StationCombinationData> 魔法熔炉组合资源;
	Res<MagicForgeStageProfileData> 魔法熔炉阶段配置;

	FIELDS(MagicForgeEventResource, StationEventResource, 魔法熔炉组合资源, 魔法熔炉阶段配置)
};
