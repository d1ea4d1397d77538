#pragma once
#include "code/技能系统/skill_tag_data.h"

class CoreEffectData;

// A core at one level.
struct CoreLevelData {
	int 等级 = 1;
	std::string 标题, 描述;
	bool 可获得 = true;
	// Numbers for the core's effect at this level, such as "damage_ratio". The effect has a default for each.
	std::map<Id, double> 参数;

	STRUCT_FIELDS(CoreLevelData, 等级, 标题, 描述, 可获得, 参数)
};

// One of the options from which the player chooses when a core reaches its second level.
class CoreEvolutionOptionData : public Resource {
public:
	bool 是否有效(Id expected_core_id = {}, int expected_level = 2) const;

	Id 来源核心标识;
	int 要求等级 = 2; // the core's level after taking this option
	Id 分支标识;
	std::string 显示标题, 面向玩家描述, 实际用途说明;
	std::optional<CoreLevelData> 结果等级配置; // replaces the core's own entry for level 要求等级

	FIELDS(CoreEvolutionOptionData, Resource, 来源核心标识, 要求等级, 分支标识, 显示标题, 面向玩家描述, 实际用途说明,
	       结果等级配置)
};

// A core: a hero picks one in a run. His skills with the core's tag charge it when they hit, heal or guard. When the
// core is full, its effect starts by itself. Energy and level of a hero's core are in his CoreController.
class CoreData : public Resource {
public:
	// The entry for this level, else for the nearest lower level that has one; null if there is none.
	const CoreLevelData* 获取等级配置(int 目标等级) const;
	bool 是否可获得等级(int 目标等级) const;
	// The valid options for reaching the second level, without duplicates.
	std::vector<Res<CoreEvolutionOptionData>> 获取合法进阶选项() const;
	Res<CoreEvolutionOptionData> 获取进阶选项(Id 分支标识) const; // null if no valid option has this id

	Id 标识; // names the core in checkpoints
	std::string 显示名称;
	std::string 简要概括; // on its card
	std::string 描述;
	Res<Picture> 图标;
	Res<SkillTagData> 充能标签; // skills with this tag charge the core
	double 能量上限 = 100;      // the core is full at this energy; starting the effect costs this much
	int 默认等级 = 1, 可获得最高等级 = 2, 数据最高等级 = 3;
	std::vector<CoreLevelData> 等级配置;
	std::vector<Res<CoreEvolutionOptionData>> 进阶选项;
	Res<CoreEffectData> 运行时效果; // null: the core fills, but nothing happens

	FIELDS(CoreData, Resource, 标识, 显示名称, 简要概括, 描述, 图标, 充能标签, 能量上限, 默认等级, 可获得最高等级,
	       数据最高等级, 等级配置, 进阶选项, 运行时效果)
};

// What a core altar offers.
class CoreAltarProfileData : public Resource {
public:
	// The listed cores, without duplicates, and without cores that have no id.
	std::vector<Res<CoreData>> 获取有效核心列表() const;
	bool 是否有效() const { return 候选数量 >= 2 && int(获取有效核心列表().size()) >= 候选数量; }

	std::vector<Res<CoreData>> 候选核心列表; // if cores have equal points, the earlier in the list wins
	int 候选数量 = 2;                        // number of cores offered to each hero
	// The altar first offers the cores with the most points. A core gets 主标签分值 for each of the hero's skills whose
	// main tag charges it, and 副标签分值 for each skill whose side tag charges it.
	double 主标签分值 = 2, 副标签分值 = 1;

	FIELDS(CoreAltarProfileData, Resource, 候选核心列表, 候选数量, 主标签分值, 副标签分值)
};
