#include "code/物品/equip_node.h"

DEFINE_FIELDS(EquipNode)

操作结果 EquipNode::设置装备资源(Id, const Res<物品定义>&) { return 失败("invalid_slot"); }
Res<EquipmentResource> EquipNode::获取装备资源(Id) const { return nullptr; }
std::span<const Id> EquipNode::获取圣遗物槽位名列表() const { return std::span(槽位名列表).subspan(4, 2); }
void EquipNode::设置第三圣遗物槽位启用(bool) {}
void EquipNode::增加消耗品成长(Id, double) {}
void EquipNode::处理拥有者受击前(Record&) {}
void EquipNode::处理拥有者受击后(Record&, const HitResult&) {}
void EquipNode::处理拥有者造成任意伤害(Node&, Record&, const HitResult&) {}
void EquipNode::处理拥有者造成有效命中(Node&, Record&, const HitResult&) {}
void EquipNode::处理拥有者击杀(Node&, Record&, const HitResult&) {}
void EquipNode::设置等级基础属性(std::span<const std::pair<Id, double>>, bool) {}
消耗支付结果 EquipNode::尝试支付主动技能消耗(double, double) { return {}; }
bool EquipNode::设置主武器(Res<物品定义>) { return false; }
void EquipNode::设置副武器(Res<物品定义>) {}
void EquipNode::设置头盔(Res<物品定义>) {}
void EquipNode::设置护甲(Res<物品定义>) {}
void EquipNode::设置圣遗物(Res<物品定义>) {}
Value EquipNode::导出本局存档() const { return Value::Dict(); }
操作结果 EquipNode::验证本局存档(const Value&) const { return {}; }
操作结果 EquipNode::导入本局存档(const Value&) { return {}; }
