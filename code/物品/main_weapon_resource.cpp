#include "code/物品/main_weapon_resource.h"

DEFINE_FIELDS(MainWeaponResource)

Id MainWeaponResource::获取武器大类标识() const { return enum_names(武器大类)[std::size_t(武器大类)].name; }

Id MainWeaponResource::获取武器类别标识() const {
	return 是否远程武器() ? enum_names(远程武器类别)[std::size_t(远程武器类别)].name
	                      : enum_names(近战武器类别)[std::size_t(近战武器类别)].name;
}

Id MainWeaponResource::获取锻造家族标识() const {
	auto 类别 = 获取武器类别标识();
	return 类别 == "长枪" ? Id("单手剑") : 类别;
}
