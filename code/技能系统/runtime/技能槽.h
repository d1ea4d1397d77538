#pragma once
#include "code/技能系统/runtime/技能操作.h"

class SkillCaster;
class SkillInstance;

// Which skills a hero owns, at which level, and how they evolve.
class 技能槽 {
public:
	explicit 技能槽(SkillCaster& 释放器) : _释放器(释放器) {}

	int 索引(Id 技能标识) const; // −1 if he doesn't own it
	bool 添加(Res<SkillData> 技能, int 等级);
	bool 替换(int 槽, Res<SkillData> 技能);
	// Replaces the whole list of skills, for example by that of a checkpoint.
	void 重建(std::vector<std::shared_ptr<SkillInstance>> 新的);
	std::vector<标签统计> 获取核心选择标签统计(double 主标签分值, double 副标签分值) const;

	技能操作结果 尝试获得(Res<SkillData> 技能);
	技能操作结果 尝试升级(Id 技能标识);
	技能操作结果 尝试进阶(Id 来源技能标识, const Res<SkillEvolutionOptionData>& 选项);
	技能选择结果 尝试应用选择(const SkillOfferData& 选择);
	技能操作结果 调试获取(Res<SkillData> 技能);
	技能操作结果 调试设置等级(Res<SkillData> 技能, int 等级, bool 没有就获得);
	技能操作结果 调试选择分支(Res<SkillData> 来源, const Res<SkillEvolutionOptionData>& 选项, bool 没有就获得);

private:
	技能操作结果 当前(int 槽, Id 原因) const;
	技能操作结果 进阶为(int 槽, const Res<SkillEvolutionOptionData>& 选项, Id 原因);
	void 设置等级(int 槽, int 等级);
	void 宣告变化(int 槽); // call it after 被动技能组::同步

	SkillCaster& _释放器;
};
