#pragma once
#include "code/物品/物品定义.h"

// An item that a hero can wear. Each slot has a subclass.
class EquipmentResource : public 物品定义 {
public:
	EquipmentResource() { 允许魔法熔炼 = true; }

	Id 获取装备槽位名() const override { return "未分类"; }
	// The item's own values; if it has none, the defaults for its rarity.
	锻砂价值范围 获取魔法锻砂价值范围() const override;
	// Makes the node for the item while it lies in the world. Null without 局内物品场景.
	std::unique_ptr<Node> 创建局内物品节点() const;

	Res<PackedScene> 局内物品场景;
	Id 专属职业标识; // the only hero who may wear the item; empty: any hero. Checked only for relics

	FIELDS(EquipmentResource, 物品定义, 局内物品场景, 专属职业标识)
};

class OffhandWeaponResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "副武器"; }

	Id 需要主武器大类; // 近战 or 远程; empty: any
	Id 需要主武器子类; // a note for designers, not checked

	FIELDS(OffhandWeaponResource, EquipmentResource, 需要主武器大类, 需要主武器子类)
};

class HelmetResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "头盔"; }
	FIELDS(HelmetResource, EquipmentResource)
};

class ArmorResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "护甲"; }
	FIELDS(ArmorResource, EquipmentResource)
};
