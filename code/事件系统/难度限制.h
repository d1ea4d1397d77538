#pragma once
#include "engine/core/id.h"

// What others need to know of the chosen difficulty; the event driver offers it.
class 难度限制 {
public:
	virtual ~难度限制() = default;
	virtual bool 是否难度排除物品(Id 物品标识) const = 0;
};
