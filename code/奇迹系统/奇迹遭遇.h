#pragma once
#include "engine/core/resource.h"

class 物品定义;

// The miracle system, as the event driver sees it.
class 奇迹遭遇 {
public:
	virtual ~奇迹遭遇() = default;
	// Call when a fight was broken off: the items then skip what they do at the end of a fight.
	virtual void 取消当前遭遇() = 0;
	virtual std::vector<Res<物品定义>> 获取已装备奇迹物列表() const { return {}; }
};
