#pragma once
#include "code/技能系统/skill_data.h"

class SkillCaster;
class SkillContext;
struct 技能效果数据;
struct 施法记录;

// Applies the effects of skills.
class 效果提交 {
public:
	explicit 效果提交(SkillCaster& 释放器) : _释放器(释放器) {}

	bool 提交技能效果(int cast_uid, bool 是否追加释放);
	bool 提交外部技能效果(Res<SkillData> 技能, int 技能等级);

private:
	bool 可以提交(const SkillData* 技能) const;
	// True if the cast would do nothing: it needs a target and has none. A cast with an effect for which 无人也有用 is
	// true does something as long as any enemy is alive.
	bool 落空(const 施法记录& 记录, bool 有目标) const;
	void 施加(SkillContext& context);
	void 宣告(int cast_uid);
	技能效果数据 效果数据(int cast_uid, const 施法记录& 记录) const;

	SkillCaster& _释放器;
	int _外部施法编号 = 900'000; // ids for effects without a normal cast; they start far above the ids of normal casts
};
