#include "code/战斗/主角色.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/物品/relic_resource.h"
#include "code/物品/物品目录.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

// Saves and loads the section "equipment" of each hero.

struct EquipNode::存档 {
	std::array<Res<EquipmentResource>, 装备特效::槽位数> 装备; // relics as new copies
	装备属性::本局成长 成长;
	Res<ConsumableResource> 待用药剂; // a potion that the hero has drunk, but whose effect waits for the next event
};

Value EquipNode::导出本局存档() const {
	auto 目录 = singleton<物品目录>(*this);
	Value::List 槽位列表;
	for (std::size_t 槽 = 0; 槽 < _槽位.size(); 槽++) {
		auto& 装备 = _槽位[槽].装备;
		Value::Dict 条目{{"slot_id", 槽位名列表[槽]},
		                 {"item_id", 装备 && 目录 ? 目录->获取物品标识(*装备) : Id()},
		                 {"resource_path", 装备 ? 装备->path() : Id()}};
		if (auto 圣遗物 = 装备.as<RelicResource>()) 条目.set("relic_instance", 圣遗物->导出实例数据());
		槽位列表.push_back(std::move(条目));
	}
	auto 药效 = parent()->first<IronSkinPotionRunner>();
	return Value::Dict{{"third_relic_slot_enabled", _启用第三圣遗物槽位},
	                   {"slots", std::move(槽位列表)},
	                   {"consumable_growth", _属性.成长.导出消耗品()},
	                   {"set_growth", _属性.成长.导出套装()},
	                   {"waiting_potion", 药效 ? 药效->药剂标识 : Id()}};
}

操作结果 EquipNode::读出(const Value& 快照, 存档& 到) const {
	if (auto 结果 = 到.成长.读出(快照); !结果) return 结果;
	auto 目录 = singleton<物品目录>(*this);
	if (Id 药剂(快照.get("waiting_potion", "")); !药剂.empty()) {
		到.待用药剂 = 目录 ? 目录->获取物品(药剂).as<ConsumableResource>() : nullptr;
		if (!到.待用药剂) return 失败("missing_potion_resource");
	}
	auto& 内容 = 快照["slots"];
	auto 槽位列表 = 内容.as_list();
	if (!槽位列表 && !内容.is_null()) return 失败("invalid_equipment_slots");
	if (!槽位列表 || 槽位列表->size() != _槽位.size()) return 失败("equipment_slot_count_mismatch");
	std::set<std::size_t> 已有;
	for (auto& 条目 : *槽位列表) {
		if (!条目.as_dict()) return 失败("invalid_equipment_entry");
		auto 槽 = 槽位号(Id(条目.get("slot_id", "")));
		if (!槽) return 失败("unknown_equipment_slot");
		if (!已有.insert(*槽).second) return 失败("duplicate_equipment_slot");
		if (auto 结果 = 读出装备(*槽, 条目, 到.装备[*槽]); !结果) return 结果;
	}
	return {};
}

操作结果 EquipNode::读出装备(std::size_t 槽, const Value& 条目, Res<EquipmentResource>& 到) const {
	Id 标识(条目.get("item_id", "")), 路径(条目.get("resource_path", ""));
	auto 目录 = singleton<物品目录>(*this);
	if (目录 && !标识.empty()) 到 = 目录->获取物品(标识).as<EquipmentResource>();
	if (!到 && !路径.empty()) {
		if (!tree()->resources().exists(路径)) return 失败("missing_equipment_resource");
		到 = tree()->resources().load<EquipmentResource>(路径);
	}
	if (!到) return {};
	if (!检查类别(槽, *到)) return 失败("equipment_type_mismatch");
	auto 圣遗物 = 到.as<RelicResource>();
	if (!圣遗物) return {};
	圣遗物 = 圣遗物->创建独立实例();
	到 = 圣遗物;
	return 圣遗物.edit().导入实例数据(条目["relic_instance"]);
}

操作结果 EquipNode::验证本局存档(const Value& 快照) const {
	存档 不用;
	return 快照.is_null() ? 操作结果() : 读出(快照, 不用);
}

操作结果 EquipNode::导入本局存档(const Value& 快照) {
	// The run was saved by a version without equipment: the hero keeps the starting equipment
	if (快照.is_null()) return {};
	存档 读到;
	if (auto 结果 = 读出(快照, 读到); !结果) return 结果;
	for (std::size_t 槽 = 0; 槽 < _槽位.size(); 槽++) _槽位[槽].装备 = 读到.装备[槽];
	_启用第三圣遗物槽位 = 快照.get("third_relic_slot_enabled", false);
	_属性.成长 = std::move(读到.成长);
	刷新全部装备();
	发现全部装备();
	auto 英雄 = dynamic_cast<主角色*>(获取持有者());
	if (读到.待用药剂 && 英雄) 读到.待用药剂->生效(*英雄);
	return {};
}
