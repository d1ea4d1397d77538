#pragma once
#include "code/玩家数据/玩家数据状态.h"

class TradeCartData;

struct 贸易小车状态 {
	bool owned = false;
	int completed_hours = 0, max_hours = 4;
	std::int64_t pending_raven_copper = 0, pending_miracle_crystal = 0; // what the player gets if he claims now
	std::int64_t seconds_until_next = 3600;                             // 0 if the cart is full
	bool is_full = false;
	std::int64_t started_unix = 0;
};

struct 贸易小车结果 : 操作结果 {
	贸易小车状态 state;    // the cart's state after the claim
	int claimed_hours = 0; // if only the write has failed: the hours that can still be claimed
	std::int64_t granted_raven_copper = 0, granted_miracle_crystal = 0;
};

// The trade cart earns by the clock, also while the game is closed. Only its start and a seed are kept: they alone
// decide what each hour has brought, so the player is paid exactly what he was shown.
class 贸易小车 : public virtual 玩家数据状态 {
public:
	static constexpr Id 贸易小车商品标识 = "growth_trade_cart";

	Signal<const 贸易小车状态&> 贸易小车状态变化;

	贸易小车状态 获取贸易小车状态() const;
	贸易小车状态 获取贸易小车状态(std::int64_t 当前时间戳) const;
	贸易小车结果 尝试领取贸易小车收益();

protected:
	// Call at the start of the game. Restarts a cart that would earn nothing: one without a starting time, or one whose
	// starting time is in the future because the clock was wrong.
	void 检查贸易小车();

private:
	void 解锁前(const ShopItem& 商品, 长期玩家数据改动& 改动) override;
	void 解锁后(const ShopItem& 商品) override;
	void 重新开始(std::int64_t 时间戳, 长期玩家数据改动& 改动) const;
	Res<TradeCartData> 获取贸易小车配置() const;
};
