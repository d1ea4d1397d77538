#include "code/事件系统/station_event_resource.h"

DEFINE_FIELDS(PlacedEventResource, field_range("屏幕右边距", 0, 400))
DEFINE_FIELDS(StationEventResource, field_range("后方释放距离", 0, 5000))
