#pragma once
#include "engine/core/resource.h"

class 宝箱奖励控制器;

// What a chest can hold.
class ChestRewardProfileData : public Resource {
public:
	// Who draws from it and keeps the rewards; null where nothing can be drawn.
	virtual std::unique_ptr<宝箱奖励控制器> 创建控制器() const;

	Id 宝箱标识; // the opening sound goes by it
	std::string 显示名称 = "宝箱";

	FIELDS(ChestRewardProfileData, Resource, 宝箱标识, 显示名称)
};
