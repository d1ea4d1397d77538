#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class MiracleItemResource;
class 物品定义;

// A number of a miracle item, as changed by the item's neighbours in the bar.
struct 奇迹参数变化 {
	Id 参数标识;
	std::string 基础显示, 有效显示;
};

// A line in the description of an item about its present state, such as a debt.
struct 奇迹现况 {
	std::string 文本;
	bool 醒目 = false; // for a number that changes during a fight
};

// Reports that an item has acted. Reports of one batch are shown in the order of the slots.
struct 奇迹触发上下文 {
	Id 奇迹标识; // title of the item
	std::int64_t 结算批次ID = 0;
	int 槽位序号 = 0; // counted from 1; 0: the item is no longer in the bar
	int 批次内序号 = 0;
	int 修正目标槽位 = 0; // the item has only strengthened the item in this slot; 0: the item has acted itself
};

// The miracle system, as the backpack, the bar, prices and descriptions see it.
class 奇迹栏 {
public:
	static constexpr int 槽位数 = 5;
	virtual ~奇迹栏() = default;
	// Emitted when the descriptions of miracle items may have changed.
	Signal<> 说明变化;
	Signal<> 已装备奇迹物变化;                            // only when the content of a slot has changed
	Signal<const 奇迹触发上下文&> 奇迹触发, 奇迹负面触发; // an item has acted for the party, or against it

	// 槽位 has an entry for every slot of the bar; the entry of an empty slot is null.
	virtual void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) = 0;
	virtual std::span<const Res<MiracleItemResource>> 获取已装备奇迹物槽位() const = 0;
	virtual void 通知物品已丢弃(const 物品定义& 物品) = 0;
	virtual std::optional<int> 获取物品动态售出价格(const 物品定义& 物品, int 基础价格) const = 0;
	virtual std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource& 物品) const = 0;
	// The texts about what the item's effects have gathered so far, one for each effect.
	virtual std::vector<std::string> 获取当前积累提示(const MiracleItemResource& 物品) const = 0;
	virtual std::vector<奇迹现况> 获取现况(const MiracleItemResource& 物品) const = 0;
};
