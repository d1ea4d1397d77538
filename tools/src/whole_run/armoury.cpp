#include "tools/src/whole_run/armoury.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "engine/system/random.h"

DEFINE_FIELDS(Armoury)

namespace {
EquipNode& equipment_of(const Node& hero) { return *hero.child<EquipNode>("Equip_node"); }

Res<物品定义> reforged(const Res<物品定义>& item, Random& random) {
	auto relic = item.as<RelicResource>();
	if (!relic) return item;
	auto own = relic->创建独立实例();
	own.edit().设置当前等级(own->等级上限);
	own.edit().设置当前重铸标识(random.one_of(own->重铸选项列表).重铸标识);
	return own;
}
}

void Armoury::frame(double) {
	for (主角色& hero : 全队(*tree()))
		if (_known.insert(hero.object_id()).second) listen(equipment_of(hero));
}

void Armoury::listen(EquipNode& equipment) {
	auto note = [this, &equipment] {
		for (Id slot : equipment.获取圣遗物槽位名列表())
			if (auto relic = equipment.获取装备资源(slot)) _acts[relic->title];
	};
	note();
	equipment.装备已刷新.connect(*this, note);
	equipment.装备视觉触发.connect(*this, [this](Id, const EquipmentResource& piece, Id) {
		if (auto known = _acts.find(piece.title); known != _acts.end()) known->second++;
	});
}

void Armoury::equip(std::int64_t seed) {
	Random random{std::uint64_t(seed)};
	auto items = singleton<ItemDic>(*this)->获取全部物品();
	std::erase_if(items, [](auto& item) { return item->特效资源列表.empty(); });
	for (主角色& hero : 全队(*tree())) {
		auto& equipment = equipment_of(hero);
		random.shuffle(items);
		auto slots = std::span(EquipNode::槽位名列表).first(4 + equipment.获取圣遗物槽位名列表().size());
		for (Id slot : slots)
			for (auto& item : items)
				if (equipment.设置装备资源(slot, reforged(item, random))) break;
	}
}

Value::Dict Armoury::relics() const {
	Value::Dict result;
	for (auto& [relic, acts] : _acts) result.set(relic, acts);
	return result;
}
