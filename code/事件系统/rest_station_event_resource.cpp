#include "code/事件系统/rest_station_event_resource.h"
#include "code/站点/station_combination_data.h"

DEFINE_FIELDS(RestStationEventResource)

bool RestStationEventResource::是否有效() const { return 休息站组合资源 && 休息站组合资源->是否有效(); }
