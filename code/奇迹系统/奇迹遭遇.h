#pragma once
#include "engine/core/resource.h"

class 物品定义;

// What the event driver needs of the miracle system, which offers it.
class 奇迹遭遇 {
public:
	virtual ~奇迹遭遇() = default;
	// The fight was broken off: what miracle items do at the end of a fight is left out.
	virtual void 取消当前遭遇() = 0;
	virtual std::vector<Res<物品定义>> 获取已装备奇迹物列表() const { return {}; }
};
