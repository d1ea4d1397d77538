#pragma once
#include "code/save_system/长期档案.h"
#include "code/shop_item/商品索引.h"
#include "engine/time/signal.h"

class Node;
class Tree;

// The result of an operation of PlayerData, with the amounts that the player owns afterwards. An operation that returns
// more derives its own result from this.
struct 玩家数据结果 : 操作结果 {
	Id save_reason; // only set if the reason is "save_failed": why the profile could not be written
	std::int64_t raven_copper = 0, miracle_crystal = 0;
	std::int64_t missing_raven_copper = 0, missing_miracle_crystal = 0; // how much the player lacks for a purchase
};

struct 货币数量 {
	std::int64_t 渡鸦铜币 = 0, 奇迹晶石 = 0;

	STRUCT_FIELDS(货币数量, 渡鸦铜币, 奇迹晶石)
};

// What the parts of PlayerData share: all that the player keeps between runs, and the one way to change it.
//
// A part is a class with a file of its own. It derives virtually from this one, and PlayerData derives from each part,
// so that others call every operation on PlayerData. Code that needs a single part may include only that part and use
// `singleton<永久商店>(*this)`.
//
// An operation checks first, then writes all its new values together, and only then sends signals:
//
//     玩家数据结果 每日礼物::尝试领取(std::int64_t 数量) {
//         if (数据().领取日期 == 今日()) return 拒绝("already_claimed_today");
//         长期玩家数据改动 改动;
//         改动.领取日期 = 今日();
//         auto 结果 = 保存("claimed", std::move(改动), {.渡鸦铜币 = 数量});
//         if (结果) 领取状态变化(true);
//         return 结果;
//     }
class 玩家数据状态 {
public:
	virtual ~玩家数据状态() = default;

	Signal<std::int64_t, std::int64_t> 渡鸦铜币变化; // 当前数量, 变化数量
	Signal<std::int64_t, std::int64_t> 奇迹晶石变化; // 当前数量, 变化数量

	std::int64_t 获取渡鸦铜币数量() const { return 数据().渡鸦铜币数量; }
	std::int64_t 获取奇迹晶石数量() const { return 数据().奇迹晶石数量; }

	// An item of the permanent shop; null if there is none with this id.
	Res<ShopItem> 获取商品(Id 商品标识) const { return _商品.获取商品(商品标识); }
	// How often the item was bought, up to its highest level; 0 if never.
	std::int64_t 获取商品等级(Id 商品标识) const { return 获取商品等级(数据().商品等级, 商品标识); }
	bool 是否商品已解锁(Id 商品标识) const { return 获取商品等级(商品标识) > 0; }

protected:
	virtual const Node& 节点() const = 0;
	Tree& 树() const;
	std::string 今日() const; // the local date, as it is stored

	const 长期玩家数据& 数据() const;
	// Returns the item's level, but at most the highest level in this version of the game. The profile may contain a
	// higher level that a later version has sold, and keeps it.
	std::int64_t 获取商品等级(const std::map<Id, std::int64_t>& 商品等级, Id 商品标识) const;
	const 商品索引& 商品() const { return _商品; }
	// Called before an item is bought for the first time. A part can add values of its own to the same write.
	virtual void 解锁前(const ShopItem& 商品, 长期玩家数据改动& 改动) {}
	// Called after an item was bought for the first time, when all signals have been sent.
	virtual void 解锁后(const ShopItem& 商品) {}

	// Writes the change together with what the player gains or pays. After a failure nothing has changed, and the
	// result has the reason. After a success 数据() returns the new values, and the signals of the currencies have been
	// sent.
	玩家数据结果 保存(Id 成功原因, 长期玩家数据改动 改动, 货币数量 收支 = {});
	玩家数据结果 答复(bool 是否成功, Id 原因) const;
	玩家数据结果 拒绝(Id 原因) const { return 答复(false, 原因); }

private:
	friend class PlayerData;
	void 准备(const std::vector<Res<ShopItem>>& 商品目录);

	Ref<长期档案> _档案;
	商品索引 _商品;
};
