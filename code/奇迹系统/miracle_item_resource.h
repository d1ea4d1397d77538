#pragma once
#include "code/物品/item_resource.h"

class Clock;
class MiracleEffectResource;

// An item that acts from the player's miracle bar. The backpack holds each one as a copy of its own.
class MiracleItemResource : public ItemResource {
public:
	MiracleItemResource() { 是否为奇迹物 = true, 允许堆叠 = false; }
	Id 获取道具类型名() const override { return "奇迹物"; }
	// The item's own values, or by rarity if it has none.
	锻砂价值范围 获取魔法锻砂价值范围() const override;

	// Answers 模板 itself if that is a copy already.
	static Res<MiracleItemResource> 确保独立实例(const Res<MiracleItemResource>& 模板, const Clock& 时钟);

	void loaded() override;

	std::vector<Res<MiracleEffectResource>> 奇迹效果列表;
	std::string 持有实例标识; // empty for the definition; different for each copy, also after a run was left

	FIELDS(MiracleItemResource, ItemResource, 奇迹效果列表)
};
