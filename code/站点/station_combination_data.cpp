#include "code/站点/station_combination_data.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(StationPropEntry)
DEFINE_FIELDS(StationCombinationData)

Res<StationCombinationData> StationCombinationData::单件(Res<PackedScene> 场景) {
	auto 组合 = make_resource<StationCombinationData>();
	组合.edit().物件列表 = {{.场景 = std::move(场景)}};
	return 组合;
}
