#pragma once
#include "code/技能系统/runtime/位移运行器.h"

// Shortens 路程 to 最长 if it is longer.
inline Vec2 限长(Vec2 路程, double 最长) { return 路程.length() > 最长 ? 路程.normalized() * 最长 : 路程; }

// A dash at an enemy, who is struck when the dash ends. If the enemy moves, the dash follows him. Without a target, the
// caster only moves. The runner is the caster's child until the dash ends. So other code can find the runner there and
// wait for the end of the dash.
class RushToTargetRunner : public 位移运行器 {
public:
	// `rush_to_target` in the context gives the start, direction and length of the dash. If the target moves, the dash
	// follows him, but never becomes longer than that length.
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
	Vec2 _停止偏移; // vector from the target to the place where the dash ends
};
