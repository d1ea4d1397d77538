/*
 * Builds a rest station from its combination resource alone.
 */
#include "code/事件系统/rest_station_event_resource.h"
#include "code/站点/station_combination_data.h"
#include "code/站点/station_runtime_root.h"

DEFINE_FIELDS(RestStationEventResource)

bool RestStationEventResource::是否有效() const { return 休息站组合资源 && 休息站组合资源->是否有效(); }

std::unique_ptr<站点根节点> RestStationEventResource::创建站点(Node2D&, const 事件运行上下文&) const {
	auto 根 = std::make_unique<StationRuntimeRoot>();
	根->set_name("休息站");
	// 配置控制器 stays unset, since nothing from the run context is passed on.
	根->组合资源 = 休息站组合资源;
	return 根;
}
