#pragma once
#include "code/技能系统/skill_data.h"
#include "engine/tree/node.h"

class SkillTagData;

// Where an evolved skill comes from; without a source it is none.
struct 技能来源 {
	Res<SkillData> source_skill;
	Res<SkillEvolutionOptionData> evolution_option;
};

// What the board of a skill tells about it, each in one line; empty where there is nothing to say.
struct 技能描述阶段 {
	std::string initial_description, upgrade_description, evolution_description;
};

// All skills that can be found in runs, as data/SkillDic.yaml lists them. What they evolve into need not stand there.
class SkillDic : public Node {
public:
	// By the skill's own id, by the name of its file, or by another name from the list.
	Res<SkillData> 获取技能(Id 标识或别名) const;
	// Also what the listed skills evolve into: everything that a hero can own. By its own id only.
	Res<SkillData> 获取可拥有技能(Id 标识) const;
	std::span<const Res<SkillData>> 获取全部技能() const { return 技能列表; }
	// Without those that are still to be bought.
	std::vector<Res<SkillData>> 获取玩家可用技能() const;
	bool 是否技能当前可用(const SkillData& 技能数据) const;
	std::vector<Res<SkillData>> 获取随机技能列表(int 数量) const;
	// Active ones that fill cores with this tag, the strongest first. Not those that are still to be bought, nor what
	// they evolve into.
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
