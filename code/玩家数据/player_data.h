#pragma once
#include "code/save_system/云存档记录.h"
#include "code/玩家数据/redeem_code_system.h"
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
// must enter the tree before PlayerData.
class PlayerData : public Node,
                   public 永久货币,
                   public 永久商店,
                   public 贸易小车,
                   public 圣女祈福,
                   public 每日任务进度,
                   public 每日补给,
                   public 每日足迹,
                   public RedeemCodeSystem {
public:
	Signal<> 云存档数据已应用; // anything that the player owns may have changed

	// The record for the cloud: exported, checked, and applied on this device. Applying a record replaces what the
	// player owns here. Only won difficulties and used codes are merged, and the daily tasks of the same day keep the
	// better progress. If a record is refused or can't be written, nothing changes.
	Value 导出云存档数据() const;
	云存档记录 验证云存档数据(const Value& 云存档数据) const;
	云存档结果 应用云存档数据(const Value& 云存档数据);

	void enter() override;

	std::vector<Res<ShopItem>> 商品目录; // the goods of the permanent shop; by default all that the game's data define

	FIELDS(PlayerData, Node, 商品目录)

private:
	const Node& 节点() const override { return *this; }
	void 播报全部变化(const 长期玩家数据& 之前);
};
