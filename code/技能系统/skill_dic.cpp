#include "code/技能系统/skill_dic.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/玩家数据/永久商店.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SkillDic)

namespace {
// Joins the lines of a text with spaces.
std::string 一行(std::string_view 文字) {
	std::string 结果;
	while (!文字.empty()) {
		auto 行尾 = std::min(文字.find('\n'), 文字.size());
		if (auto 行 = trimmed(文字.substr(0, 行尾)); !行.empty()) (结果 += 结果.empty() ? "" : " ") += 行;
		文字.remove_prefix(std::min(行尾 + 1, 文字.size()));
	}
	return 结果;
}

std::string 清理摘要(std::string_view 摘要) {
	std::string 文字 = 一行(摘要);
	for (std::string_view 前缀 : {"本次提升：", "本次提升:", "本次提升"})
		if (文字.starts_with(前缀)) return std::string(trimmed(std::string_view(文字).substr(前缀.size())));
	return 文字;
}
}

void SkillDic::enter() {
	_按标识.clear();
	for (auto& [名称, 技能] : 别名) _按标识[名称] = 技能;
	for (auto& 技能 : 技能列表) _按标识[Id(技能->name())] = 技能;
	for (auto& 技能 : 技能列表) _按标识[技能->获取skill_id()] = _可拥有[技能->获取skill_id()] = 技能;
	for (auto& 技能 : 技能列表)
		for (auto& 选项 : 技能->获取合法进阶选项()) _可拥有.try_emplace(选项->结果技能->获取skill_id(), 选项->结果技能);
}

Res<SkillData> SkillDic::获取技能(Id 标识或别名) const {
	auto 找到 = _按标识.find(标识或别名);
	return 找到 == _按标识.end() ? nullptr : 找到->second;
}

Res<SkillData> SkillDic::获取可拥有技能(Id 标识) const {
	auto 找到 = _可拥有.find(标识);
	return 找到 == _可拥有.end() ? nullptr : 找到->second;
}

bool SkillDic::是否技能当前可用(const SkillData& 技能数据) const {
	auto 商店 = singleton<永久商店>(*this);
	return !商店 || 商店->是否技能可用(技能数据.获取skill_id());
}

std::vector<Res<SkillData>> SkillDic::获取玩家可用技能() const {
	std::vector<Res<SkillData>> 可用;
	for (auto& 技能 : 技能列表)
		if (是否技能当前可用(*技能)) 可用.push_back(技能);
	return 可用;
}

std::vector<Res<SkillData>> SkillDic::获取随机技能列表(int 数量) const {
	auto 可用 = 获取玩家可用技能();
	tree()->random().shuffle(可用);
	可用.resize(std::size_t(std::clamp(数量, 0, int(可用.size()))));
	return 可用;
}

std::vector<Res<SkillData>> SkillDic::获取充能技能(const SkillTagData& 标签) const {
	std::multimap<double, Res<SkillData>, std::greater<>> 按能量;
	for (auto& 技能 : 获取玩家可用技能()) {
		if (!技能->是否主动技能() || !技能->核心充能配置 || 获取技能进阶来源(*技能).source_skill) continue;
		double 每次 = 0;
		for (auto 规则 : 技能->核心充能配置->获取有效规则()) 每次 += 规则->标签.get() == &标签 ? 规则->能量值 : 0;
		if (每次 > 0) 按能量.emplace(每次, 技能);
	}
	std::vector<Res<SkillData>> 充能的;
	for (auto& [能量, 技能] : 按能量) 充能的.push_back(技能);
	return 充能的;
}

技能来源 SkillDic::获取技能进阶来源(const SkillData& skill_data) const {
	Id 标识 = skill_data.获取skill_id();
	for (auto& 技能 : 技能列表)
		for (auto& 选项 : 技能->获取合法进阶选项())
			if (选项->结果技能->获取skill_id() == 标识) return {技能, 选项};
	return {};
}

技能描述阶段 SkillDic::获取技能玩家描述阶段(Res<SkillData> skill_data, int skill_level) const {
	auto [来源, 选项] = 获取技能进阶来源(*skill_data);
	if (!来源) 来源 = skill_data;
	技能描述阶段 阶段{.initial_description = 一行(来源->获取面向玩家描述(1))};
	int 最高等级 = 选项 ? std::min(skill_level, 选项->要求等级 - 1) : skill_level;
	for (int 等级 = 2; 等级 <= 最高等级; 等级++) {
		auto 摘要 = 清理摘要(来源->获取升级摘要(等级));
		if (!摘要.empty()) (阶段.upgrade_description += 阶段.upgrade_description.empty() ? "" : "；") += 摘要;
	}
	if (选项) 阶段.evolution_description = 一行(选项->获取面向玩家描述());
	return 阶段;
}
