#pragma once
#include "code/技能系统/runtime/skill_context.h"

class GuardCounterWindowEffectData;
class SkillCaster;

// For a short time no blow can hurt the hero, and the damage that the blows would have done is summed up for the
// counter-blow at the end. The window closes when the clip of its cast ends; if the cast has no clip, it closes at the
// end of the fixed step. If the clip is broken off or a new window opens, there is no counter-blow.
class 防守反击窗口 {
public:
	explicit 防守反击窗口(SkillCaster& 释放器) : _释放器(释放器) {}

	bool 开始(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果);
	void 通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果);
	void 计时(double delta);
	void 完成(int cast_uid); // closes the window with the counter-blow
	void 取消();             // closes the window without a counter-blow
	bool 是否开启() const { return _窗口.has_value(); }
	double 累计伤害() const { return _窗口 ? _窗口->拦截伤害 : 0; }

private:
	struct 窗口 {
		SkillContext context;
		Res<GuardCounterWindowEffectData> 效果;
		Id 来源标识;
		std::optional<double> 剩余; // seconds left; empty: wait for the end of the clip
		double 拦截伤害 = 0;
	};
	std::optional<窗口> 关闭();

	SkillCaster& _释放器;
	std::optional<窗口> _窗口;
};
