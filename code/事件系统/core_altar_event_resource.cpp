#include "code/事件系统/core_altar_event_resource.h"
#include "code/事件系统/当前事件.h"
#include "code/技能系统/core_data.h"
#include "code/站点/core_altar_controller.h"
#include "code/站点/station_combination_data.h"
#include "code/站点/station_runtime_root.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(CoreAltarEventResource)

bool CoreAltarEventResource::是否有效() const {
	return 核心祭坛场景 && 核心祭坛选择配置 && 核心祭坛选择配置->是否有效();
}

std::unique_ptr<站点根节点> CoreAltarEventResource::创建站点(Node2D&, const 事件运行上下文& 上下文) const {
	auto 根 = std::make_unique<StationRuntimeRoot>();
	根->set_name("核心祭坛");
	根->组合资源 = StationCombinationData::单件(核心祭坛场景);
	根->配置控制器 = [配置 = 核心祭坛选择配置, 种子 = 上下文.event_seed](站点控制器& 控制器) {
		if (auto 祭坛 = dynamic_cast<CoreAltarController*>(&控制器)) 祭坛->配置核心祭坛(配置, 种子);
	};
	return 根;
}
