#include "code/物品/equipment_effect_resource.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/武器组件.h"
#include "code/物品/equip_node.h"

DEFINE_FIELDS(EquipmentEffectResource)

bool EquipmentEffectResource::应用等级数据(int 等级, const std::map<Id, Value>& 参数覆盖) {
	当前等级 = std::max(等级, 1);
	bool 有改动 = false;
	for (auto& [字段, 值] : 参数覆盖) 有改动 |= set_field(*this, 字段, 值);
	return 有改动;
}

bool EquipmentEffectResource::应用重铸(Id 重铸标识) {
	当前重铸标识 = 重铸标识;
	return false;
}

void EquipmentEffectResource::报告圣遗物实际触发(EquipNode& 装备组件, Id 触发类型) const {
	装备组件.报告圣遗物实际触发(*this, 触发类型);
}

void EquipmentEffectResource::报告装备实际触发(EquipNode& 装备组件, Id 触发类型, const 逻辑触发标识& 标识) const {
	装备组件.报告装备实际触发(*this, 触发类型, 标识);
}

逻辑触发标识 逻辑触发标识::来自(const Record& 攻击数据) {
	Node* 攻击者 = 查找攻击者(攻击数据);
	ObjectId 来源 = 攻击者 ? 攻击者->object_id() : 0;
	if (auto 编号 = 攻击数据.get(攻击键::普通攻击编号); 编号 > 0) return {种类::普通攻击, 来源, 编号};
	if (auto 编号 = 攻击数据.get(攻击键::施法编号); 编号 > 0) return {种类::施法, 来源, 编号};
	return {种类::帧, 来源};
}
