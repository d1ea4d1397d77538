#include "code/技能系统/skill_pool_data.h"

DEFINE_FIELDS(SkillPoolEntryData, field_range("基础权重", 0, 999))
DEFINE_FIELDS(SkillPoolPhaseData, field_range("优先级", 0, 999))
DEFINE_FIELDS(SkillPoolWeightRuleData, field_range("权重倍率", 0, 20), field_range("额外权重", -999, 999))
DEFINE_FIELDS(SkillPoolData, field_range("抽取数量", 1, 8))

bool SkillPoolPhaseData::matches(const 拥有技能概况& summary) const {
	if (summary.owned_total < 最少拥有技能数) return false;
	if (最大拥有技能数 >= 0 && summary.owned_total > 最大拥有技能数) return false;
	if (主动技能至少 >= 0 && summary.active_count < 主动技能至少) return false;
	return 主动技能少于 < 0 || summary.active_count < 主动技能少于;
}

const SkillPoolEntryData* SkillPoolData::获取条目(Id 技能标识) const {
	auto 找到 = std::ranges::find_if(条目列表, [=](auto& 条目) { return 条目.技能数据->获取skill_id() == 技能标识; });
	return 找到 == 条目列表.end() ? nullptr : &*找到;
}
