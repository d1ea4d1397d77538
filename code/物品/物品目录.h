#pragma once
#include "code/物品/物品定义.h"

// The item catalogue, as other systems see it. Get it by `singleton<物品目录>(*this)`, which is null if there is none.
class 物品目录 {
public:
	virtual ~物品目录() = default;
	virtual std::vector<Res<物品定义>> 获取全部物品() const = 0; // always in the same order
	virtual Res<物品定义> 获取物品(Id 标识或别名) const = 0;     // null if there is none
	virtual Id 获取物品标识(const 物品定义& 物品) const = 0;
	// True for items that are never drawn at random. Some of them are dropped by one kind of enemy.
	virtual bool 是否未投放(Id 物品标识) const = 0;
	virtual bool 是拓展包物品(Id 物品标识) const = 0;
	virtual bool 拓展包物品是否已解锁(Id 物品标识) const = 0;
	// Whether the item can be found in runs. Items of an expansion pack must also be unlocked by the player.
	bool 已投放(Id 物品标识) const {
		return !是否未投放(物品标识) && (!是拓展包物品(物品标识) || 拓展包物品是否已解锁(物品标识));
	}
	// Call this when the party has got an item.
	virtual void 记录本局获得(const 物品定义& 物品) {}
	// 经济物: items that can only be sold. Miracle items and difficulties may make them more common.
	virtual std::span<const Res<物品定义>> 获取全部经济物品() const { return {}; }
	bool 是经济物品(const 物品定义& 物品) const {
		return std::ranges::any_of(获取全部经济物品(), [&](auto& 经济物) { return 经济物 == &物品; });
	}

	// Some items become rarer each time they drop in a run.
	virtual double 应用掉落概率衰减(double 概率, Id 物品标识) const { return 概率; }
	virtual void 记录掉落衰减(Id 物品标识) {}
};
