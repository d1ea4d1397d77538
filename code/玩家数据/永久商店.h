#pragma once
#include "code/save_system/角色解锁情况.h"
#include "code/玩家数据/玩家数据状态.h"

struct 购买结果 : 玩家数据结果 {
	Id item_id;
	Id skill_id; // the skill that this purchase unlocks; empty if none
	std::int64_t item_level = 0, max_level = 0;
};

// What the player takes along into a new run.
struct 初始物品 {
	Res<物品定义> item;
	int quantity = 1;
	Id shop_item_id;
	std::int64_t shop_item_level = 0;
};

// The permanent shop: what the two currencies buy between runs, and what is unlocked by that.
class 永久商店 : public virtual 玩家数据状态, public 角色解锁情况 {
public:
	// 商品标识, 技能标识 (empty for goods without a skill). Also sent for goods that a cloud record has locked again.
	Signal<Id, Id> 商品已解锁;
	Signal<Id, std::int64_t, std::int64_t> 商品等级变化; // 商品标识, 当前等级, 最高等级

	// Buys the next level.
	购买结果 尝试购买商品(const Res<ShopItem>& 请求商品);
	std::vector<Id> 获取已解锁商品标识() const; // sorted

	// Skills that the shop doesn't sell are always available; heroes must be bought.
	bool 是否技能可用(Id 技能标识) const;
	bool 是否角色已解锁(Id 角色标识) const override;

	// Whether a hero comes along into the next run. This choice is forgotten when the program is closed.
	bool 获取角色上阵选择(Id 角色标识) const;
	void 设置角色上阵选择(Id 角色标识, bool 是否上阵);

	// Random items are chosen anew at each call.
	std::vector<初始物品> 获取新本局初始物品() const;

protected:
	// Emits the signals above. Call this after a cloud record has replaced everything.
	void 播报商品变化(const std::map<Id, std::int64_t>& 之前等级);

private:
	std::optional<初始物品> 获取初始物品(const ShopItem& 商品) const;
	Res<物品定义> 抽取随机奇迹物(稀有度 品质) const;

	std::unordered_map<Id, bool> _角色上阵选择;
};
