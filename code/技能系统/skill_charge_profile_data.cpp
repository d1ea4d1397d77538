#include "code/技能系统/skill_charge_profile_data.h"

DEFINE_FIELDS(SkillTagChargeRuleData, field_range("能量值", 0, 1000), field_range("单次施法上限", 0, 100),
              field_range("内部冷却", 0, 999))
DEFINE_FIELDS(SkillChargeProfileData)

namespace {
template <class 条件> std::vector<Res<SkillTagData>> 不同标签(const SkillChargeProfileData& 配置, 条件 符合) {
	std::vector<Res<SkillTagData>> 标签列表;
	for (auto& 规则 : 配置.充能规则)
		if (规则.标签 && 符合(规则) && std::ranges::find(标签列表, 规则.标签) == 标签列表.end())
			标签列表.push_back(规则.标签);
	return 标签列表;
}
}

std::vector<const SkillTagChargeRuleData*> SkillChargeProfileData::获取有效规则() const {
	std::vector<const SkillTagChargeRuleData*> 有效;
	for (auto& 规则 : 充能规则)
		if (规则.是否有效()) 有效.push_back(&规则);
	return 有效;
}

std::vector<Res<SkillTagData>> SkillChargeProfileData::获取标签列表(ChargeRole 角色) const {
	return 不同标签(*this, [=](auto& 规则) { return 规则.充能角色 == 角色; });
}

std::vector<Res<SkillTagData>> SkillChargeProfileData::获取全部出现标签() const {
	return 不同标签(*this, [](auto&) { return true; });
}

std::vector<std::string> SkillChargeProfileData::校验配置(bool 是否主动技能) const {
	auto 有效规则 = 获取有效规则();
	if (有效规则.empty()) return {"充能配置至少需要一条有效规则"};
	std::vector<std::string> 错误;
	auto 标签数 = 获取全部出现标签().size();
	if (是否主动技能 && 标签数 > 2)
		错误.push_back("主动技能最多出现两个不同标签，当前出现了 " + std::to_string(标签数) + " 个");
	if (!是否主动技能 && 标签数 > 1)
		错误.push_back("被动技能最多出现一个不同标签，当前出现了 " + std::to_string(标签数) + " 个");
	std::set<std::string> 已有;
	for (auto 规则 : 有效规则) {
		std::string 键 = 规则->事实标识.str() + ":" + 规则->标签->标识.str() + ":" + 规则->结算键.str();
		if (!已有.insert(键).second) 错误.push_back("重复的 fact_id + tag_id + settlement_key: " + 键);
	}
	return 错误;
}
