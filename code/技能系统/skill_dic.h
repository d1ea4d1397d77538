#pragma once
#include "code/技能系统/skill_data.h"
#include "engine/tree/node.h"

class SkillTagData;

// The skill and branch from which an evolved skill comes; null for skills that are not evolved.
struct 技能来源 {
	Res<SkillData> source_skill;
	Res<SkillEvolutionOptionData> evolution_option;
};

// Texts on a skill's board, each in one line; blank if there is nothing to say.
struct 技能描述阶段 {
	std::string initial_description, upgrade_description, evolution_description;
};

// All skills that can be found in runs, listed in data/SkillDic.yaml. Evolved skills need not be in the list.
class SkillDic : public Node {
public:
	// Finds a listed skill by its id, its file's name or an alias.
	Res<SkillData> 获取技能(Id 标识或别名) const;
	// Finds any skill that a hero can own, even an evolved skill, but only by its id.
	Res<SkillData> 获取可拥有技能(Id 标识) const;
	std::span<const Res<SkillData>> 获取全部技能() const { return 技能列表; }
	// All listed skills, except those that the player must still buy.
	std::vector<Res<SkillData>> 获取玩家可用技能() const;
	bool 是否技能当前可用(const SkillData& 技能数据) const;
	std::vector<Res<SkillData>> 获取随机技能列表(int 数量) const;
	// Active skills that charge cores with this tag. Skills that give more energy come first. Evolved skills, and
	// skills that the player must still buy, are left out.
	std::vector<Res<SkillData>> 获取充能技能(const SkillTagData& 标签) const;
	技能来源 获取技能进阶来源(const SkillData& skill_data) const;
	技能描述阶段 获取技能玩家描述阶段(Res<SkillData> skill_data, int skill_level) const;

	std::vector<Res<SkillData>> 技能列表;
	std::map<Id, Res<SkillData>> 别名;

	void enter() override;
	FIELDS(SkillDic, Node, 技能列表, 别名)

private:
	std::unordered_map<Id, Res<SkillData>> _按标识, _可拥有;
};
