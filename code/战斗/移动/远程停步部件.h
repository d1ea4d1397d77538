#pragma once
#include "code/战斗/移动/移动部件.h"

// Where somebody who shoots stops: as soon as he has a target. An enemy who stops on top of a fellow walks a few pixels
// further, so that both can be seen.
class 远程停步部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// Does he stand? Nothing when there is nobody to shoot at.
	std::optional<bool> 应停下();
	void 推进(double delta);

private:
	void 决定挤位();

	std::optional<double> _决定位置; // x at which he last decided whether to make room
	double _剩余距离 = 0, _起点X = 0, _已耗时 = 0;
};
