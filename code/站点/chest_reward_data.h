#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Node;
class 物品定义;

// One reward in a chest. The player's choice is passed on as this very object.
class ChestRewardData : public Resource {
public:
	ChestRewardData() = default;
	explicit ChestRewardData(Res<物品定义> 物品资源) : 物品资源(std::move(物品资源)) {}
	// Gold goes to the run, all else to the backpack, which may be full.
	操作结果 发放(const Node& 节点) const;

	Res<物品定义> 物品资源;
	int 数量 = 1; // for gold: how many times its 金币数量

	FIELDS(ChestRewardData, Resource, 物品资源, 数量)
};

// A reward of one piece for each item.
std::vector<Res<ChestRewardData>> 作为奖励(const std::vector<Res<物品定义>>& 物品列表);
