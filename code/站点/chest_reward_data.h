#pragma once
#include "engine/core/resource.h"

class 物品定义;

// One thing in a chest. Who takes it names this very object.
class ChestRewardData : public Resource {
public:
	ChestRewardData() = default;
	explicit ChestRewardData(Res<物品定义> 物品资源) : 物品资源(std::move(物品资源)) {}
	bool 是否有效() const { return 物品资源 && 数量 > 0; }

	Res<物品定义> 物品资源;
	int 数量 = 1; // of gold: how many times the amount

	FIELDS(ChestRewardData, Resource, 物品资源, 数量)
};
