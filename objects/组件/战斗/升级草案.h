#pragma once
#include "code/技能系统/runtime/技能操作.h"
#include "engine/core/object.h"

class Node2D;
class SkillCaster;
class SkillDraftController;

// Draws the offers for a new level and applies the player's choice, both through the hero's SkillDraftController. A
// hero without one is offered new skills from the catalogue.
class 升级草案 {
public:
	using 选项列表 = std::vector<SkillOfferData>;

	Ref<Node2D> 角色;
	std::vector<Res<SkillData>> 备用技能; // offered if there is no catalogue

	SkillCaster* 释放器() const; // null: there is no hero who could learn
	选项列表 抽取(std::span<const SkillOfferData> 排除 = {}) const;
	技能选择结果 应用(const SkillOfferData& 选项) const;
	技能选择结果 应用替换(const SkillOfferData& 选项, int 槽) const;

private:
	SkillDraftController* 控制器() const;
	std::vector<Res<SkillData>> 备用技能池() const;
};
