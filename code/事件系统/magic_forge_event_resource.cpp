#include "code/事件系统/magic_forge_event_resource.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/站点/station_combination_data.h"

DEFINE_FIELDS(MagicForgeEventResource)

bool MagicForgeEventResource::是否有效() const {
	return 魔法熔炉组合资源 && 魔法熔炉组合资源->是否有效() && 魔法熔炉阶段配置;
}
