#pragma once
#include "code/玩家数据/圣女祈福.h"
#include "code/玩家数据/每日任务进度.h"
#include "code/玩家数据/每日补给.h"
#include "code/玩家数据/每日足迹.h"
#include "code/玩家数据/永久商店.h"
#include "code/玩家数据/永久货币.h"
#include "code/玩家数据/贸易小车.h"
#include "engine/tree/node.h"

// All that the player keeps between runs: currencies, goods, gifts, tasks. Each of its parts has a file of its own with
// its signals and operations; 玩家数据状态.h says how they work together. SaveManager, Game and the run's statistics
// must be in the tree before it.
class PlayerData : public Node,
                   public 永久货币,
                   public 永久商店,
                   public 贸易小车,
                   public 圣女祈福,
                   public 每日任务进度,
                   public 每日补给,
                   public 每日足迹 {
public:
	void enter() override;

	std::vector<Res<ShopItem>> 商品目录; // of the permanent shop; by default all goods in the data

	FIELDS(PlayerData, Node, 商品目录)

private:
	const Node& 节点() const override { return *this; }
};
