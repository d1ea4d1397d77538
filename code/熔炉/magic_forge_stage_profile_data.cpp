#include "code/熔炉/magic_forge_stage_profile_data.h"

DEFINE_FIELDS(MagicForgeSeriesRecipeData, field_range("消耗锻砂数量", 0, 99))
DEFINE_FIELDS(MagicForgeStageProfileData, field_range("最大栏内锻砂", 1, 999))

static constexpr Id 前期标识 = "magic_forge_early";

稀有度 MagicForgeStageProfileData::获取最高锻造品质(稀有度 原品质) const {
	return 配置标识 == 前期标识 && 原品质 == 稀有度::白色 ? 稀有度::绿色 : 稀有度::金色;
}

const MagicForgeSeriesRecipeData* MagicForgeStageProfileData::获取系列配方(Id 材料标识) const {
	for (auto& 配方 : 系列合成配方列表)
		if (配方->特殊材料物品标识 == 材料标识) return 配方.get();
	return nullptr;
}
