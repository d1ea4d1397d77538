#pragma once
#include "code/商店/shop_pool_entry_data.h"
#include "code/物品/shop_rarity_weight_data.h"

class ShopPoolData : public Resource {
public:
	Id 商品池标识; // for designers
	std::vector<ShopPoolEntryData> 条目列表;

	FIELDS(ShopPoolData, Resource, 商品池标识, 条目列表)
};

// One kind of goods. A shop draws the kind first, then the rarity, then the item.
struct ShopCategoryRuleData {
	商品大类枚举 商品大类 = 商品大类枚举::未分类;
	double 大类权重 = 0;
	稀有度 最低品质 = 稀有度::白色, 最高品质 = 稀有度::红色;
	std::vector<ShopRarityWeightData> 品质权重列表; // empty: only the items' own weights count, whatever their rarity

	// Whether goods of this kind and rarity can be drawn by this rule.
	bool 接受(商品大类枚举 大类, 稀有度 品质) const;
	double 获取品质权重(稀有度 品质) const;

	STRUCT_FIELDS(ShopCategoryRuleData, 商品大类, 大类权重, 最低品质, 最高品质, 品质权重列表)
};

// Makes some goods rarer or more common in one stage.
struct ShopWeightModifierData {
	enum class 目标类型枚举 : std::uint8_t { 物品标识, 标签, 拓展包标识 };
	目标类型枚举 目标类型 = 目标类型枚举::物品标识;
	Id 目标标识;
	double 权重倍率 = 1;

	bool 是否匹配(Id 物品标识, std::span<const Id> 标签列表, Id 拓展包标识) const;

	STRUCT_FIELDS(ShopWeightModifierData, 目标类型, 目标标识, 权重倍率)
};
ENUM_NAMES(ShopWeightModifierData::目标类型枚举, 物品标识, 标签, 拓展包标识)

struct ShopCustomCandidateData {
	Id 物品标识;
	Res<物品定义> 物品资源; // if set, used instead of 物品标识
	double 抽取权重 = 1;

	STRUCT_FIELDS(ShopCustomCandidateData, 物品标识, 物品资源, 抽取权重)
};

// An additional slot, which a shop has only by chance.
struct ShopOptionalSlotData {
	enum class 模式枚举 : std::uint8_t { 随机, 自定义 };
	模式枚举 模式 = 模式枚举::随机; // 随机: draws from all items of the stage; 自定义: from 自定义候选表
	double 出现概率 = 0;
	double 消耗品出现概率 = 0.8; // the chance that the slot offers a consumable, if the stage has one
	std::vector<ShopCustomCandidateData> 自定义候选表;

	STRUCT_FIELDS(ShopOptionalSlotData, 模式, 出现概率, 消耗品出现概率, 自定义候选表)
};
ENUM_NAMES(ShopOptionalSlotData::模式枚举, 随机, 自定义)

// What a travelling shop sells in one stage of a run.
class ShopStageProfileData : public Resource {
public:
	bool 是否有效() const; // there is something to sell

	Id 配置标识; // for designers, like the name
	std::string 显示名称;
	int 事件等级 = 0; // 0: the event's own level

	Res<ShopPoolData> 基础商品池;
	std::vector<Res<ItemPackData>> 启用拓展包;
	std::vector<Id> 禁用物品标识;
	std::vector<ShopPoolEntryData> 额外条目;
	std::vector<ShopWeightModifierData> 权重修正;
	std::vector<ShopCategoryRuleData> 分类抽取规则; // empty: only the items' own weights count

	double 购买价格倍率 = 1;
	double 折扣出现概率 = 0.2;
	double 三折权重 = 1, 五折权重 = 3, 八折权重 = 6; // weights of the discounts: the player pays 30, 50 or 80 %

	int 初始刷新费用 = 0;
	// The next refresh costs the last price times 刷新费用倍率, plus 刷新费用增量.
	double 刷新费用倍率 = 2;
	int 刷新费用增量 = 1;
	int 最大刷新费用 = std::numeric_limits<int>::max();
	double 每次刷新高品质权重增幅 = 0.1; // 0.1: each refresh adds 10 % to the weight of rarer items

	std::optional<ShopOptionalSlotData> 槽位4, 槽位5; // the fifth slot can only appear together with the fourth

	FIELDS(ShopStageProfileData, Resource, 配置标识, 显示名称, 事件等级, 基础商品池, 启用拓展包, 禁用物品标识, 额外条目,
	       权重修正, 分类抽取规则, 购买价格倍率, 折扣出现概率, 三折权重, 五折权重, 八折权重, 初始刷新费用, 刷新费用倍率,
	       刷新费用增量, 最大刷新费用, 每次刷新高品质权重增幅, 槽位4, 槽位5)
};
