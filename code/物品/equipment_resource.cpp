/*
 * Finds an equipment item's sand values and makes its node for the world.
 */
#include "code/物品/equipment_resource.h"
#include "engine/tree/node.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(EquipmentResource)
DEFINE_FIELDS(OffhandWeaponResource)
DEFINE_FIELDS(HelmetResource)
DEFINE_FIELDS(ArmorResource)

锻砂价值范围 EquipmentResource::获取魔法锻砂价值范围() const {
	static constexpr 锻砂价值范围 按稀有度[] = {{1, 2, 3}, {1, 3, 5}, {2, 5, 8}, {3, 7, 11}, {5, 10, 16}, {8, 15, 24}};
	auto 范围 = 物品定义::获取魔法锻砂价值范围();
	// A 潜在 of 0 or less means that the item has no values of its own. 稀有度等级 is the index, so it
	// must be 0 to 5.
	return 范围.潜在 > 0 ? 范围 : 按稀有度[std::size_t(稀有度等级)];
}

std::unique_ptr<Node> EquipmentResource::创建局内物品节点() const {
	return 局内物品场景 ? 局内物品场景->make() : nullptr;
}
