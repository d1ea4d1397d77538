#include "code/事件系统/shop_event_resource.h"
#include "code/商店/shop_stage_profile_data.h"
#include "code/站点/station_combination_data.h"

DEFINE_FIELDS(ShopEventResource)

bool ShopEventResource::是否有效() const { return 商店组合资源 && 商店组合资源->是否有效(); }
