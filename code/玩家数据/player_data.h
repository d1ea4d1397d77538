#pragma once
#include "code/玩家数据/永久商店.h"
#include "code/玩家数据/永久货币.h"
#include "engine/tree/node.h"

// All that the player keeps between runs: currencies, goods, gifts, tasks. Each of its parts has a file of its own with
// its signals and operations; 玩家数据状态.h says how they work together. SaveManager must be in the tree before it.
class PlayerData : public Node, public 永久货币, public 永久商店 {
public:
	void enter() override;

	std::vector<Res<ShopItem>> 商品目录; // of the permanent shop; by default all goods in the data

	FIELDS(PlayerData, Node, 商品目录)

private:
	const Node& 节点() const override { return *this; }
};
