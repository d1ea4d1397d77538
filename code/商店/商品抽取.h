#pragma once
#include "code/商店/shop_stage_profile_data.h"

class ItemDic;
class Node;
class Random;
class 难度限制;
struct 红色品质保底配置;

// Draws the items that a merchant offers: first the kind, then the rarity, then the item.
class 商品抽取 {
public:
	static constexpr int 主槽数 = 3;

	// Rare items become likelier with each refresh that the player has paid for.
	商品抽取(const Node& 商店, const ShopStageProfileData& 配置, int 事件等级, int 刷新次数, Random& 随机数);

	// The items are all different; null where nothing is left to draw.
	std::array<Res<物品定义>, 主槽数> 抽取主槽(const 红色品质保底配置& 保底) const;
	Res<物品定义> 抽取附加槽(const ShopOptionalSlotData& 槽) const; // null: the shop doesn't have this slot

private:
	struct 候选 {
		Id 标识;
		Res<物品定义> 物品;
		商品大类枚举 大类;
		double 权重; // 0: already drawn
		稀有度 品质() const;
		bool 是红色(商品大类枚举 哪类) const;
	};
	using 候选列表 = std::vector<候选>;
	using 位置 = std::optional<std::size_t>; // empty if there is nothing to draw

	// --- What can be sold
	void 加入(候选列表& 列表, const ShopPoolEntryData& 条目, double 倍率 = 1) const;
	double 获取权重倍率(const ShopPoolEntryData& 条目, Id 来源) const;
	bool 可售(Id 标识, 稀有度 品质) const;
	bool 分类允许(商品大类枚举 大类, 稀有度 品质) const;

	// --- Drawing items
	template <class 权重函数> 位置 抽取(const 候选列表& 列表, 权重函数 权重) const;
	位置 按分类抽取(const 候选列表& 列表) const;
	std::vector<商品大类枚举> 可保底大类(const 红色品质保底配置& 保底) const;

	const ShopStageProfileData& _配置;
	const ItemDic* _目录;
	const 难度限制* _难度;
	int _刷新次数;
	Random& _随机数;
	候选列表 _候选;
};
