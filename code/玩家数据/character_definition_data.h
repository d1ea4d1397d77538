#pragma once
#include "engine/core/resource.h"

class CharacterProgressionData;
class MainWeaponResource;
class PackedScene;
class Picture;

// The definition of a playable hero.
class CharacterDefinitionData : public Resource {
public:
	// What is missing in the definition; empty when it is complete.
	std::vector<std::string> 校验定义() const;

	Id 稳定ID; // "warrior_1" or "ranger_1"; saved games contain it, so it must never change
	std::string 显示名称;
	Res<PackedScene> 角色场景;
	Res<Picture> 头像纹理;
	Res<CharacterProgressionData> 成长配置;
	Res<Resource> 技能池;                    // what may be offered at a level-up
	std::vector<Res<Resource>> 可选核心列表; // skill cores to choose from
	Res<MainWeaponResource> 初始主武器;
	Id 所需永久商品ID; // the permanent item that unlocks the hero; empty: he is always available

	FIELDS(CharacterDefinitionData, Resource, 稳定ID, 显示名称, 角色场景, 头像纹理, 成长配置, 技能池, 可选核心列表,
	       初始主武器, 所需永久商品ID)
};
