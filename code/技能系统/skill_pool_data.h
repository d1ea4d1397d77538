#pragma once
#include "code/技能系统/skill_data.h"

// A summary of a hero's skills, on which phases and weight rules depend.
struct 拥有技能概况 {
	int owned_total = 0, active_count = 0, passive_count = 0;
	std::set<Id> owned_tags;
};

struct SkillPoolEntryData {
	Res<SkillData> 技能数据;
	double 基础权重 = 1;
	bool 允许作为新技能 = true, 允许作为升级 = true;

	STRUCT_FIELDS(SkillPoolEntryData, 技能数据, 基础权重, 允许作为新技能, 允许作为升级)
};

// Templates for drawing offers, used while a hero's numbers of skills are within these limits. A limit below 0 is
// ignored.
struct SkillPoolPhaseData {
	bool matches(const 拥有技能概况& summary) const;

	Id 阶段标识;
	int 优先级 = 0; // if several phases match, the one with the highest number is used
	int 最少拥有技能数 = 0, 最大拥有技能数 = -1;
	int 主动技能至少 = -1, 主动技能少于 = -1;
	// One template for each offer; see SkillDraftController.
	std::vector<Id> 槽位模板{"weighted_any", "weighted_any", "weighted_any"};

	STRUCT_FIELDS(SkillPoolPhaseData, 阶段标识, 优先级, 最少拥有技能数, 最大拥有技能数, 主动技能至少, 主动技能少于,
	              槽位模板)
};

enum class TargetOfferType : std::uint8_t { 任意, 新技能, 技能升级 };
ENUM_NAMES(TargetOfferType, 任意, 新技能, 技能升级)

enum class ConditionType : std::uint8_t {
	始终,
	拥有主动技能数至少,
	拥有技能总数至少,
	未拥有被动,
	已拥有技能,
	未拥有技能,
	技能已满级,
	最近选择同系列,
	拥有指定标签,
	主动已满后的新主动候选,
};
ENUM_NAMES(ConditionType, 始终, 拥有主动技能数至少, 拥有技能总数至少, 未拥有被动, 已拥有技能, 未拥有技能, 技能已满级,
           最近选择同系列, 拥有指定标签, 主动已满后的新主动候选)

// Makes some offers more or less likely: weight × 权重倍率 + 额外权重.
struct SkillPoolWeightRuleData {
	Id 规则标识;
	TargetOfferType 目标选项类型 = TargetOfferType::任意;
	ConditionType 条件 = ConditionType::始终;
	int 阈值 = 0;
	Id 技能标识, 标签;
	double 权重倍率 = 1, 额外权重 = 0;

	STRUCT_FIELDS(SkillPoolWeightRuleData, 规则标识, 目标选项类型, 条件, 阈值, 技能标识, 标签, 权重倍率, 额外权重)
};

// Which skills a hero may be offered when he gains a level, and how likely each is.
class SkillPoolData : public Resource {
public:
	const SkillPoolEntryData* 获取条目(Id 技能标识) const; // null if the pool doesn't list the skill

	Id 技能池标识;
	int 抽取数量 = 3;
	std::vector<SkillPoolEntryData> 条目列表; // empty: the whole catalogue
	std::vector<SkillPoolPhaseData> 阶段列表;
	std::vector<SkillPoolWeightRuleData> 权重规则; // applied in this order

	FIELDS(SkillPoolData, Resource, 技能池标识, 抽取数量, 条目列表, 阶段列表, 权重规则)
};
