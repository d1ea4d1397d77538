#include "code/技能系统/skill_data.h"
#include "code/技能系统/passive_skill_effect_data.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"
#include "engine/draw/picture.h"
#include "engine/system/text.h"

DEFINE_FIELDS(SkillLevelData, field_range("等级", 1, 6), field_range("冷却时间", -1, 999),
              field_range("精力消耗", -1, 999))
DEFINE_FIELDS(SkillEvolutionOptionData, field_range("要求等级", 1, 6))
DEFINE_FIELDS(SkillData, field_range("默认最大等级", 1, 6), field_range("最大等级上限", 1, 6),
              field_range("冷却时间", 0, 999), field_range("直线投射物前向偏移", 0, 500))

// --- Branches

bool SkillEvolutionOptionData::是否有效(Id expected_source_id, int expected_level) const {
	if (来源技能标识.empty() || 分支标识.empty() || 要求等级 != expected_level) return false;
	if (!expected_source_id.empty() && expected_source_id != 来源技能标识) return false;
	return 结果技能 && 替换来源技能;
}

std::string SkillEvolutionOptionData::获取面向玩家描述() const {
	return first_text({显示描述, 结果技能 ? 结果技能->获取面向玩家描述(要求等级) : ""});
}

std::string SkillEvolutionOptionData::获取实际用途说明() const {
	return first_text({实际用途说明, 结果技能 ? 结果技能->获取实际用途说明(要求等级) : "", 显示描述});
}

std::string SkillEvolutionOptionData::获取分支副标题() const {
	std::string 标题 = first_text({显示标题, 结果技能 ? 结果技能->技能名称 : ""});
	for (std::string_view 分隔 : {"·", "*", "＊"}) {
		auto 位置 = 标题.find(分隔);
		if (位置 == std::string::npos) continue;
		auto 副标题 = trimmed(std::string_view(标题).substr(位置 + 分隔.size()));
		if (!副标题.empty()) return std::string(副标题);
	}
	return 标题;
}

// --- Skills

Id SkillData::获取skill_id() const {
	if (!标识.empty()) return 标识;
	return path().empty() ? Id(std::to_string(object_id())) : path();
}

std::string SkillData::获取显示名称() const { return first_text({技能名称, 标识.text(), "技能"}); }

const SkillLevelData& SkillData::获取等级配置(int 技能等级) const {
	static const SkillLevelData 无;
	技能等级 = std::clamp(技能等级, 1, 获取最大等级());
	const SkillLevelData* 最近 = nullptr;
	for (auto& 配置 : 等级配置)
		if (配置.等级 <= 技能等级 && (!最近 || 配置.等级 > 最近->等级)) 最近 = &配置;
	return 最近 ? *最近 : 无;
}

double SkillData::获取冷却时间(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return 本级.冷却时间 >= 0 ? 本级.冷却时间 : std::max(冷却时间, 0.0);
}

double SkillData::获取精力消耗(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return 本级.精力消耗 >= 0 ? 本级.精力消耗 : std::max(按等级(精力消耗表, 技能等级), 0.0);
}

const std::vector<Res<SkillEffectData>>& SkillData::获取有效效果列表(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return 本级.效果列表.empty() ? 效果列表 : 本级.效果列表;
}

const std::vector<Res<SkillVfxData>>& SkillData::获取有效表现列表(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return 本级.表现列表.empty() ? 表现列表 : 本级.表现列表;
}

std::string SkillData::获取面向玩家描述(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return first_text({本级.面向玩家描述覆盖, 本级.旧描述覆盖, 面向玩家描述, 旧描述, 实际用途说明});
}

std::string SkillData::获取实际用途说明(int 技能等级) const {
	auto& 本级 = 获取等级配置(技能等级);
	return first_text({本级.实际用途说明覆盖, 实际用途说明, 本级.旧描述覆盖, 旧描述, 面向玩家描述});
}

std::string SkillData::获取升级摘要(int 目标等级) const {
	auto& 本级 = 获取等级配置(目标等级);
	bool 正是本级 = 本级.等级 == std::clamp(目标等级, 1, 获取最大等级());
	return first_text({正是本级 ? 本级.升级摘要 : "", 获取面向玩家描述(目标等级)});
}

std::vector<Res<SkillEvolutionOptionData>> SkillData::获取合法进阶选项(int required_level) const {
	std::vector<Res<SkillEvolutionOptionData>> 合法;
	for (auto& 选项 : 进阶选项) {
		if (!选项->是否有效(获取skill_id(), required_level)) continue;
		Id 结果标识 = 选项->结果技能->获取skill_id();
		bool 重复 = std::ranges::any_of(合法, [&](auto& 已有) {
			return 已有->分支标识 == 选项->分支标识 || 已有->结果技能->获取skill_id() == 结果标识;
		});
		if (!重复 && 结果标识 != 获取skill_id()) 合法.push_back(选项);
	}
	return 合法;
}
