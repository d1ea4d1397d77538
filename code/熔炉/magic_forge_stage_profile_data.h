#pragma once
#include "engine/core/resource.h"

// What a magic forge can make in one stage of a run.
class MagicForgeStageProfileData : public Resource {
public:
	Id 配置标识;
	std::string 显示名称; // for designers

	FIELDS(MagicForgeStageProfileData, Resource, 配置标识, 显示名称)
};
