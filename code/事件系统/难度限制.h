#pragma once
#include "engine/core/id.h"

// The chosen difficulty, as other systems see it. The event driver implements this.
class 难度限制 {
public:
	virtual ~难度限制() = default;
	virtual bool 是否难度排除物品(Id 物品标识) const = 0;
};
