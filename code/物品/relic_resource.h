#pragma once
#include "code/物品/equipment_resource.h"

class RelicResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "圣遗物"; }
	FIELDS(RelicResource, EquipmentResource)
};
