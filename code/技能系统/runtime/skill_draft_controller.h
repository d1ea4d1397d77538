#pragma once
#include "code/技能系统/runtime/技能操作.h"
#include "code/技能系统/skill_pool_data.h"
#include "engine/tree/node.h"

class SkillCaster;
class SkillDic;

// Draws the offers from which a hero may choose when he gains a level, and applies the choice to his SkillCaster. It is
// the hero's child "SkillDraftController".
//
// Offers are drawn one after the other, each by a template: "new_active" and "new_passive" are skills that he doesn't
// have, "owned_upgrade" raises the level of a skill that he has, and "weighted_any" may be any of these. The templates
// depend on the number of his skills.
class SkillDraftController : public Node {
public:
	Signal<std::span<const SkillOfferData>> offers_generated;
	Signal<const 技能选择结果&> offer_applied; // also emitted for refused choices

	// Draws new offers, none of which is in 排除候选. There may be fewer than usual.
	std::vector<SkillOfferData> 生成升级候选(std::span<const SkillOfferData> 排除候选 = {});
	// Applies the choice. If the skill must evolve into a branch, nothing changes yet: the result lists the branches to
	// choose from.
	技能选择结果 应用选择(const SkillOfferData& offer);
	// The new skill replaces the one in this slot, and begins at level 1.
	技能选择结果 应用替换选择(const SkillOfferData& offer, int slot_index);
	// True if he owns the skill, or a skill into which it evolves.
	static bool 已取得(const SkillCaster& 释放器, const SkillData& 技能);

	Res<SkillPoolData> 技能池; // null: offers come from the whole catalogue
	int 默认抽取数量 = 3;
	std::vector<Id> 新手固定模板{"new_active", "new_active", "new_passive"};
	std::vector<Id> 主动不足模板{"new_active", "weighted_any", "new_passive"};
	std::vector<Id> 主动已满补被动模板{"new_passive", "owned_upgrade", "weighted_any"};
	std::vector<Id> 强化期模板{"owned_upgrade", "owned_upgrade", "weighted_any"};
	int 被动技能上限数量 = 3;
	int 选择历史保留数量 = 12;

	FIELDS(SkillDraftController, Node, 技能池, 默认抽取数量, 新手固定模板, 主动不足模板, 主动已满补被动模板, 强化期模板,
	       被动技能上限数量, 选择历史保留数量)

private:
	struct 抽取 { // data of one call of 生成升级候选
		const SkillCaster& 释放器;
		const SkillDic* 目录;
		拥有技能概况 概况;
		std::vector<SkillOfferData> 已有, 结果;
	};
	struct 候选 {
		SkillOfferData 选项;
		double 权重;
	};
	SkillCaster* 释放器() const;
	拥有技能概况 统计(const SkillCaster& 释放器) const;
	const std::vector<Id>& 选择模板(const 抽取& 本次) const;
	bool 抽一个(抽取& 本次, Id 模板);

	// --- Candidates
	enum class 种类 : std::uint8_t { 主动, 被动, 任意 };
	void 加入升级(const 抽取& 本次, std::vector<候选>& 到) const;
	void 加入新技能(const 抽取& 本次, 种类 要, std::vector<候选>& 到) const;
	void 加入(const 抽取& 本次, SkillOfferData 选项, std::vector<候选>& 到) const;
	std::vector<Res<SkillData>> 池中技能(const 抽取& 本次) const;
	bool 主动已满(const 抽取& 本次) const;
	double 权重(const 抽取& 本次, const SkillOfferData& 选项) const;
	bool 条件成立(const 抽取& 本次, const SkillPoolWeightRuleData& 规则, const SkillData& 技能) const;

	技能选择结果 完成(技能选择结果 结果);

	std::deque<Id> _选择历史; // ids and series of chosen skills, in the order of the choices
};
