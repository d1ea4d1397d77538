#pragma once
#include "code/技能系统/skill_tag_data.h"

enum class ChargeRole : std::uint8_t { 主标签, 副标签 };
ENUM_NAMES(ChargeRole, 主标签, 副标签)

// A charge rule: a core with this tag gets 能量值 whenever the skill reports this fact.
struct SkillTagChargeRuleData {
	bool 是否有效() const { return 启用 && 标签 && !事实标识.empty() && 能量值 > 0; }

	Res<SkillTagData> 标签;
	ChargeRole 充能角色 = ChargeRole::主标签;
	Id 事实标识; // one of SkillFactIds
	double 能量值 = 0;
	Id 结算键; // rules with the same tag and the same key share one 单次施法上限
	int 单次施法上限 = 1;
	double 内部冷却 = 0; // seconds between two charges by a passive skill
	bool 启用 = true;

	STRUCT_FIELDS(SkillTagChargeRuleData, 标签, 充能角色, 事实标识, 能量值, 结算键, 单次施法上限, 内部冷却, 启用)
};

// All charge rules of a skill.
class SkillChargeProfileData : public Resource {
public:
	std::vector<const SkillTagChargeRuleData*> 获取有效规则() const;
	// The tags of all rules, even of invalid ones. Each tag is listed once, in the order of the rules.
	std::vector<Res<SkillTagData>> 获取标签列表(ChargeRole 角色) const;
	std::vector<Res<SkillTagData>> 获取全部出现标签() const;
	// Returns the errors in the rules, for checks of the data.
	std::vector<std::string> 校验配置(bool 是否主动技能) const;

	std::vector<SkillTagChargeRuleData> 充能规则;
	bool 允许核心选择 = true; // an altar considers the skill when it ranks cores

	FIELDS(SkillChargeProfileData, Resource, 充能规则, 允许核心选择)
};
