#pragma once
#include "engine/core/resource.h"

// What a chest can hold.
class ChestRewardProfileData : public Resource {
public:
	Id 宝箱标识; // the opening sound goes by it
	std::string 显示名称 = "宝箱";

	FIELDS(ChestRewardProfileData, Resource, 宝箱标识, 显示名称)
};
