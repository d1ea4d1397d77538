#pragma once
#include "code/技能系统/skill_data.h"

enum class OfferType : std::uint8_t {
	新技能,
	技能升级,
	技能分支, // the skill evolves into this branch
	技能进阶, // the skill evolves; the player chooses the branch after taking this offer
};

// An offer from which a hero may choose when he gains a level, with the texts and the picture of its card.
struct SkillOfferData {
	static SkillOfferData 创建新技能(Res<SkillData> skill);
	static SkillOfferData 创建技能升级(Res<SkillData> skill, int current_level);
	static SkillOfferData 创建技能进阶入口(Res<SkillData> skill, int current_level);
	static SkillOfferData 创建技能分支(Res<SkillEvolutionOptionData> option);

	std::string 获取实际用途说明() const;
	// Compares kind, skill, level and branch.
	bool operator==(const SkillOfferData& 另一个) const;

	OfferType 选项类型 = OfferType::新技能;
	Res<SkillData> 技能数据; // for a branch: the evolved skill
	Id 目标技能标识;         // for a branch: the skill that it replaces
	int 目标等级 = 1;
	std::string 显示标题, 显示描述;
	Res<Picture> 显示图标;
	Res<SkillEvolutionOptionData> 进阶选项; // only for branches
};
