#pragma once
#include "code/物品/物品定义.h"

// A recipe that turns a special material and magic sand into one of several pieces of equipment.
class MagicForgeSeriesRecipeData : public Resource {
public:
	Id 特殊材料物品标识;
	int 消耗锻砂数量 = 0;
	std::vector<Id> 产出装备标识列表; // in the order in which the player sees them

	FIELDS(MagicForgeSeriesRecipeData, Resource, 特殊材料物品标识, 消耗锻砂数量, 产出装备标识列表)
};

// What a magic forge can make in one stage of a run.
class MagicForgeStageProfileData : public Resource {
public:
	// The highest rarity that forging can reach without a special material.
	稀有度 获取最高锻造品质(稀有度 原品质) const;
	const MagicForgeSeriesRecipeData* 获取系列配方(Id 材料标识) const; // null if there is none

	Id 配置标识;
	std::string 显示名称; // for designers
	int 最大栏内锻砂 = 4; // if an operation costs more, the limit is raised to that price
	std::vector<Res<MagicForgeSeriesRecipeData>> 系列合成配方列表;

	FIELDS(MagicForgeStageProfileData, Resource, 配置标识, 显示名称, 最大栏内锻砂, 系列合成配方列表)
};
