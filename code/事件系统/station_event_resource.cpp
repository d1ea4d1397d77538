/*
 * Registers the fields with their ranges; the base 创建站点 makes no station.
 */
#include "code/事件系统/station_event_resource.h"
#include "code/站点/站点根节点.h"

DEFINE_FIELDS(PlacedEventResource, field_range("屏幕右边距", 0, 400))
DEFINE_FIELDS(StationEventResource, field_range("后方释放距离", 0, 5000))

std::unique_ptr<站点根节点> StationEventResource::创建站点(Node2D&, const 事件运行上下文&) const { return nullptr; }
