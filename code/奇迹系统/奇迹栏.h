#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class MiracleItemResource;
class 物品定义;

// A number of a miracle item that its neighbours in the bar have changed.
struct 奇迹参数变化 {
	Id 参数标识;
	std::string 基础显示, 有效显示;
};

// A line in the description of an item about its present state, such as a debt.
struct 奇迹现况 {
	std::string 文本;
	bool 醒目 = false; // for a number that changes during a fight
};

// An item has acted. What happens in one batch is shown in the order of the slots.
struct 奇迹触发上下文 {
	Id 奇迹标识; // its title
	std::int64_t 结算批次ID = 0;
	int 槽位序号 = 0; // from 1; 0: it is not in the bar any more
	int 批次内序号 = 0;
	int 修正目标槽位 = 0; // it has only helped the item in this slot; 0: it has acted itself
};

// What backpack, bar, prices and descriptions need of the miracle system, which offers it.
class 奇迹栏 {
public:
	static constexpr int 槽位数 = 5;
	virtual ~奇迹栏() = default;
	// The descriptions of miracle items may have changed.
	Signal<> 说明变化;
	Signal<> 已装备奇迹物变化;                            // only when a slot holds something else than before
	Signal<const 奇迹触发上下文&> 奇迹触发, 奇迹负面触发; // an item has acted for the party, or against it

	// The whole row; null for a free slot.
	virtual void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) = 0;
	virtual std::span<const Res<MiracleItemResource>> 获取已装备奇迹物槽位() const = 0;
	virtual void 通知物品已丢弃(const 物品定义& 物品) = 0;
	virtual std::optional<int> 获取物品动态售出价格(const 物品定义& 物品, int 基础价格) const = 0;
	virtual std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource& 物品) const = 0;
	// What its effects have gathered so far, one text for each.
	virtual std::vector<std::string> 获取当前积累提示(const MiracleItemResource& 物品) const = 0;
	virtual std::vector<奇迹现况> 获取现况(const MiracleItemResource& 物品) const = 0;
};
