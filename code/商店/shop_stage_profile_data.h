#pragma once
#include "engine/core/resource.h"

// What a travelling shop sells in one stage of a run.
class ShopStageProfileData : public Resource {
public:
	Id 配置标识;
	std::string 显示名称; // for designers

	FIELDS(ShopStageProfileData, Resource, 配置标识, 显示名称)
};
