#include "code/站点/station_combination_data.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(StationPropEntry)
DEFINE_FIELDS(StationCombinationData)
