#pragma once
#include "code/物品/equipment_resource.h"

enum class 武器大类枚举 : std::uint8_t { 近战, 远程 };
ENUM_NAMES(武器大类枚举, 近战, 远程)
enum class 近战武器类别枚举 : std::uint8_t { 单手剑, 单手斧, 长枪 };
ENUM_NAMES(近战武器类别枚举, 单手剑, 单手斧, 长枪)
enum class 远程武器类别枚举 : std::uint8_t { 弓, 法杖 };
ENUM_NAMES(远程武器类别枚举, 弓, 法杖)

class MainWeaponResource : public EquipmentResource {
public:
	Id 获取装备槽位名() const override { return "主武器"; }
	bool 是否近战武器() const { return 武器大类 == 武器大类枚举::近战; }
	bool 是否远程武器() const { return 武器大类 == 武器大类枚举::远程; }
	Id 获取武器大类标识() const;
	Id 获取武器类别标识() const;
	// Forging turns a weapon only into others of the same family. Spears belong to the family of swords.
	Id 获取锻造家族标识() const;

	武器大类枚举 武器大类 = 武器大类枚举::近战;
	// Only the category for the present 武器大类 is used.
	近战武器类别枚举 近战武器类别 = 近战武器类别枚举::单手剑;
	远程武器类别枚举 远程武器类别 = 远程武器类别枚举::弓;

	FIELDS(MainWeaponResource, EquipmentResource, 武器大类, 近战武器类别, 远程武器类别)
};
