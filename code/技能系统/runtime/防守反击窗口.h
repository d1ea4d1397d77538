#pragma once
#include "code/技能系统/runtime/skill_context.h"

class GuardCounterWindowEffectData;
class SkillCaster;

// For a short time nothing can hurt the hero, and what would have is summed up for the blow that ends it.
class 防守反击窗口 {
public:
	explicit 防守反击窗口(SkillCaster& 释放器) : _释放器(释放器) {}

	bool 开始(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果);
	void 通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果);
	void 完成(int cast_uid); // with its counter-blow
	void 取消();             // without
	bool 是否开启() const { return false; }
	double 累计伤害() const { return 0; }

private:
	[[maybe_unused]] SkillCaster& _释放器;
};
