/*
 * Builds the station for a choice event and leaves a callback that passes the event's data and
 * context to a GeneralEventController.
 */
#include "code/事件系统/general_choice_event_resource.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/station_combination_data.h"
#include "code/站点/station_runtime_root.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(GeneralChoiceEventResource)

bool GeneralChoiceEventResource::是否有效() const { return 通用事件场景 && 通用事件配置 && 通用事件配置->是否有效(); }

std::unique_ptr<站点根节点> GeneralChoiceEventResource::创建站点(Node2D&, const 事件运行上下文& 上下文) const {
	auto 根 = std::make_unique<StationRuntimeRoot>();
	根->set_name("通用事件");
	根->组合资源 = StationCombinationData::单件(通用事件场景);
	// The callback keeps its own copies, so it can run after the caller's context is gone.
	根->配置控制器 = [配置 = 通用事件配置, 上下文](站点控制器& 控制器) {
		if (auto 事件 = dynamic_cast<GeneralEventController*>(&控制器)) 事件->配置通用事件(配置, 上下文);
	};
	return 根;
}
