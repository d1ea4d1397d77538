#pragma once
#include "code/物品/item_resource.h"

class Clock;
class MiracleEffectResource;

// An item that works while it lies in the player's miracle bar. Each item in the backpack is a separate copy.
class MiracleItemResource : public ItemResource {
public:
	MiracleItemResource() { 是否为奇迹物 = true, 允许堆叠 = false; }
	Id 获取道具类型名() const override { return "奇迹物"; }
	// The item's own values; if it has none, the defaults for its rarity.
	锻砂价值范围 获取魔法锻砂价值范围() const override;

	// Returns a new copy, or 模板 itself if that is a copy already.
	static Res<MiracleItemResource> 确保独立实例(const Res<MiracleItemResource>& 模板, const Clock& 时钟);

	void loaded() override;

	std::vector<Res<MiracleEffectResource>> 奇迹效果列表;
	std::string 持有实例标识; // id of this copy, unique across all runs; empty for the definition

	FIELDS(MiracleItemResource, ItemResource, 奇迹效果列表)
};
