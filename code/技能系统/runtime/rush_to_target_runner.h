#pragma once
#include "code/技能系统/runtime/位移运行器.h"

// A way on the same line, but no longer than this.
inline Vec2 限长(Vec2 路程, double 最长) { return 路程.length() > 最长 ? 路程.normalized() * 最长 : 路程; }

// A dash at somebody, who is struck at its end; it follows him if he moves. Without a target the caster only moves. It
// is a child of the caster for as long as the dash lasts, so others can wait for its end.
class RushToTargetRunner : public 位移运行器 {
public:
	// The way is the context's rush_to_target, and never becomes longer.
	RushToTargetRunner(const SkillContext& context, double 持续时间, std::vector<Res<SkillEffectData>> 到达效果列表);

	void ready() override;

protected:
	void 运行(double delta) override;
	void 位移结束(bool 到达) override;

private:
	bool 已失效() const;

	double _持续时间;
	std::vector<Res<SkillEffectData>> _到达效果列表;
	bool _有目标;
	Ref<战斗者> _目标;
	Vec2 _停止偏移; // from the target to where the dash ends
};
