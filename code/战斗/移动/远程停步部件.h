#pragma once
#include "code/战斗/移动/移动部件.h"

// Stops a ranged fighter as soon as he has a target. An enemy who would stop on top of another one walks a few
// pixels further, so that both can be seen.
class 远程停步部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// True: the fighter stands still. False: he still makes room for another enemy. Empty: no target is within his
	// range.
	std::optional<bool> 应停下();
	void 推进(double delta);

private:
	void 决定挤位();

	std::optional<double> _决定位置; // x where the fighter last decided whether to make room
	double _剩余距离 = 0, _起点X = 0, _已耗时 = 0;
};
