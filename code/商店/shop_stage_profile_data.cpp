#include "code/商店/shop_stage_profile_data.h"

DEFINE_FIELDS(ShopPoolData)
DEFINE_FIELDS(ShopCategoryRuleData, field_range("大类权重", 0, 1e9))
DEFINE_FIELDS(ShopWeightModifierData, field_range("权重倍率", 0, 1e6))
DEFINE_FIELDS(ShopCustomCandidateData, field_range("抽取权重", 0, 1e9))
DEFINE_FIELDS(ShopOptionalSlotData, field_range("出现概率", 0, 1), field_range("消耗品出现概率", 0, 1))
DEFINE_FIELDS(ShopStageProfileData, field_range("事件等级", 0, 1e6), field_range("购买价格倍率", 0, 100),
              field_range("折扣出现概率", 0, 1), field_range("三折权重", 0, 1e9), field_range("五折权重", 0, 1e9),
              field_range("八折权重", 0, 1e9), field_range("初始刷新费用", 0, 1e9),
              field_range("刷新费用倍率", 0, 1000), field_range("刷新费用增量", 0, 1e9),
              field_range("最大刷新费用", 0, std::numeric_limits<int>::max()),
              field_range("每次刷新高品质权重增幅", 0, 10))

bool ShopCategoryRuleData::接受(商品大类枚举 大类, 稀有度 品质) const {
	if (大类 != 商品大类 || 大类权重 <= 0 || 品质 < 最低品质 || 品质 > std::max(最低品质, 最高品质)) return false;
	return 品质权重列表.empty() || 获取品质权重(品质) > 0;
}

double ShopCategoryRuleData::获取品质权重(稀有度 品质) const { return 查找品质权重(品质权重列表, 品质); }

bool ShopWeightModifierData::是否匹配(Id 物品标识, std::span<const Id> 标签列表, Id 拓展包标识) const {
	switch (目标类型) {
	case 目标类型枚举::物品标识: return 目标标识 == 物品标识;
	case 目标类型枚举::标签: return std::ranges::find(标签列表, 目标标识) != 标签列表.end();
	case 目标类型枚举::拓展包标识: return 目标标识 == 拓展包标识;
	}
	return false;
}

bool ShopStageProfileData::是否有效() const {
	return (基础商品池 && !基础商品池->条目列表.empty()) || !启用拓展包.empty() || !额外条目.empty();
}
