#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Node;
class 物品定义;

// One thing in a chest. Who takes it names this very object.
class ChestRewardData : public Resource {
public:
	ChestRewardData() = default;
	explicit ChestRewardData(Res<物品定义> 物品资源) : 物品资源(std::move(物品资源)) {}
	// Gold to the run, all else to the backpack, which may be full.
	操作结果 发放(const Node& 节点) const;

	Res<物品定义> 物品资源;
	int 数量 = 1; // of gold: how many times the amount

	FIELDS(ChestRewardData, Resource, 物品资源, 数量)
};

// One of each.
std::vector<Res<ChestRewardData>> 作为奖励(const std::vector<Res<物品定义>>& 物品列表);
