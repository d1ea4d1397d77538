#pragma once
#include "code/shop_item/可售技能.h"
#include "code/技能系统/skill_effect_data.h"

class PassiveSkillEffectData;
class Picture;
class SkillChargeProfileData;
class SkillData;
class SkillVfxData;
class TargetRuleData;

enum class SkillType : std::uint8_t { 主动, 被动, 自动 };
ENUM_NAMES(SkillType, 主动, 被动, 自动)

// What changes at one level. Blank texts, numbers below 0 and empty lists change nothing.
struct SkillLevelData {
	int 等级 = 1;
	std::string 面向玩家描述覆盖, 实际用途说明覆盖, 旧描述覆盖;
	double 冷却时间 = -1, 精力消耗 = -1;
	std::vector<Res<SkillEffectData>> 效果列表;
	std::vector<Res<SkillVfxData>> 表现列表;
	std::string 升级摘要; // what is new at this level

	STRUCT_FIELDS(SkillLevelData, 等级, 面向玩家描述覆盖, 实际用途说明覆盖, 旧描述覆盖, 冷却时间, 精力消耗, 效果列表,
	              表现列表, 升级摘要)
};

// A branch: at its third level, a skill can evolve into another one, which takes over the slot.
class SkillEvolutionOptionData : public Resource {
public:
	bool 是否有效(Id expected_source_id = {}, int expected_level = 3) const;
	// The branch's own text, else that of 结果技能.
	std::string 获取面向玩家描述() const;
	std::string 获取实际用途说明() const;
	std::string 获取分支副标题() const; // "回震" for "裂地斩·回震"

	Id 来源技能标识;
	int 要求等级 = 3;
	Id 分支标识;
	Res<SkillData> 结果技能;
	bool 替换来源技能 = true;
	std::string 显示标题, 显示描述, 实际用途说明;
	Res<Picture> 显示图标;

	FIELDS(SkillEvolutionOptionData, Resource, 来源技能标识, 要求等级, 分支标识, 结果技能, 替换来源技能, 显示标题,
	       显示描述, 实际用途说明, 显示图标)
};

// A skill: its texts, costs, targets and effects at every level. A hero's own level and cool-down are in his
// SkillInstance.
class SkillData : public 可售技能 {
public:
	// The id by which skills are owned, drawn, bought and saved.
	Id 获取skill_id() const override;
	bool 是否主动技能() const override { return 技能类型 == SkillType::主动; }
	// True for passive skills, and for active skills that take no slot.
	bool 是否被动类() const { return 技能类型 == SkillType::被动 || !占用技能槽; }
	std::string 获取显示名称() const; // for messages to the player
	// True if the skill's name contains 词. An evolved skill's name still contains the original name.
	bool 名称含有(std::string_view 词) const { return 技能名称.find(词) != 技能名称.npos; }

	int 获取最大等级() const { return std::clamp(默认最大等级, 1, std::max(最大等级上限, 1)); }
	double 获取冷却时间(int 技能等级 = 1) const;
	double 获取精力消耗(int 技能等级 = 1) const;
	const std::vector<Res<SkillEffectData>>& 获取有效效果列表(int 技能等级 = 1) const;
	const std::vector<Res<SkillVfxData>>& 获取有效表现列表(int 技能等级 = 1) const;
	std::string 获取面向玩家描述(int 技能等级 = 1) const override;
	std::string 获取实际用途说明(int 技能等级 = 1) const;
	std::string 获取升级摘要(int 目标等级) const;
	// All valid branches for that level, in the order of 进阶选项.
	std::vector<Res<SkillEvolutionOptionData>> 获取合法进阶选项(int required_level = 3) const;
	// True if the skill is at level 2 and has several branches. Its next upgrade is then a choice between the branches.
	bool 需要选择分支(int 技能等级) const { return 技能等级 == 2 && 获取合法进阶选项().size() >= 2; }

	Id 标识;
	std::string 技能名称; // sounds and some rules look for words in the name
	std::string 面向玩家描述, 实际用途说明, 旧描述;
	Res<Picture> 图标;
	SkillType 技能类型 = SkillType::主动;
	bool 占用技能槽 = true;
	int 默认最大等级 = 3, 最大等级上限 = 6;
	std::vector<Id> 技能标签; // for drawing offers; tags that charge cores are in 核心充能配置
	Res<SkillChargeProfileData> 核心充能配置;
	Id 技能系列;
	std::vector<Res<SkillEvolutionOptionData>> 进阶选项;
	Id 动画匹配名; // name of the animation clip; if there is none, the clip with the skill's name or id is played
	double 冷却时间 = 8;
	std::vector<double> 精力消耗表{0}; // by level; the last number is for all higher levels
	bool 禁止满血释放 = false;
	bool 禁用武器技能动画 = false;
	bool 开关型技能 = false; // the skill runs until it is cast again; that second cast ends it and starts the cool-down
	Res<TargetRuleData> 目标规则;
	// True: the two offsets below are used for the skill's projectiles, instead of the offsets in
	// LinearProjectileEffectData.
	bool 启用直线投射物偏移覆写 = false;
	double 直线投射物前向偏移 = 20;
	Vec2 直线投射物局部偏移;
	std::vector<Res<SkillEffectData>> 效果列表;
	std::vector<Res<SkillVfxData>> 表现列表;
	std::vector<Res<PassiveSkillEffectData>> 被动效果列表; // active as long as somebody owns the skill
	std::vector<SkillLevelData> 等级配置;

	FIELDS(SkillData, 可售技能, 标识, 技能名称, 面向玩家描述, 实际用途说明, 旧描述, 图标, 技能类型, 占用技能槽,
	       默认最大等级, 最大等级上限, 技能标签, 核心充能配置, 技能系列, 进阶选项, 动画匹配名, 冷却时间, 精力消耗表,
	       禁止满血释放, 禁用武器技能动画, 开关型技能, 目标规则, 启用直线投射物偏移覆写, 直线投射物前向偏移,
	       直线投射物局部偏移, 效果列表, 表现列表, 被动效果列表, 等级配置)

private:
	// The entry for this level, else for the nearest lower level that has one, else an empty entry.
	const SkillLevelData& 获取等级配置(int 技能等级) const;
};
