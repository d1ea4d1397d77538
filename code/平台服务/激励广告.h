#pragma once
#include "engine/std.h"

// Videos that the player watches for a reward.
class 激励广告 {
public:
	virtual ~激励广告() = default;
	// False when there is none to be had; otherwise one of the two is called later, once.
	virtual bool 请求播放激励广告(std::function<void()> 奖励回调, std::function<void()> 失败回调) = 0;
};
