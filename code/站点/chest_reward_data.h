#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Node;
class 物品定义;

// One reward in a chest. The panel passes this object back when the player chooses the reward.
class ChestRewardData : public Resource {
public:
	ChestRewardData() = default;
	explicit ChestRewardData(Res<物品定义> 物品资源) : 物品资源(std::move(物品资源)) {}
	// Gives the reward to the player: gold to the run, everything else to the backpack. Fails if the backpack is full.
	操作结果 发放(const Node& 节点) const;

	Res<物品定义> 物品资源;
	int 数量 = 1; // for gold: multiplied by the item's 金币数量

	FIELDS(ChestRewardData, Resource, 物品资源, 数量)
};

// Makes one reward for each item, with a quantity of 1.
std::vector<Res<ChestRewardData>> 作为奖励(const std::vector<Res<物品定义>>& 物品列表);
