/*
 * Copies a level's values into an effect's fields by name, and passes the effect's reports on to
 * the wearer's EquipNode.
 */
#include "code/物品/equipment_effect_resource.h"
#include "code/物品/equip_node.h"

DEFINE_FIELDS(EquipmentEffectResource)

bool EquipmentEffectResource::应用等级数据(int 等级, const std::map<Id, Value>& 参数覆盖) {
	当前等级 = std::max(等级, 1);
	bool 有改动 = false;
	// |= doesn't short-circuit, so later fields are still set after one has returned true.
	for (auto& [字段, 值] : 参数覆盖) 有改动 |= set_field(*this, 字段, 值);
	return 有改动;
}

void EquipmentEffectResource::报告圣遗物实际触发(EquipNode& 装备组件, Id 触发类型) const {
	装备组件.报告圣遗物实际触发(*this, 触发类型);
}

void EquipmentEffectResource::报告装备实际触发(EquipNode& 装备组件, Id 触发类型, const 逻辑触发标识& 标识) const {
	装备组件.报告装备实际触发(*this, 触发类型, 标识);
}
