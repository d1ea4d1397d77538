#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/equipment_resource.h"
#include "engine/core/value.h"

// A relic. Whoever holds one holds a copy of his own.
class RelicResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "圣遗物"; }

	// The relic itself when it is a copy already.
	static Res<RelicResource> 确保独立实例(const Res<RelicResource>& 模板);
	// What of a copy is its own, for saves.
	Value 导出实例数据() const;
	操作结果 导入实例数据(const Value& 快照);

	FIELDS(RelicResource, EquipmentResource)

private:
	bool _已独立实例 = false;
};
