#include "code/事件系统/core_altar_event_resource.h"
#include "code/技能系统/core_data.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(CoreAltarEventResource)

bool CoreAltarEventResource::是否有效() const {
	return 核心祭坛场景 && 核心祭坛选择配置 && 核心祭坛选择配置->是否有效();
}
