#pragma once
#include "engine/core/record.h"

namespace 攻击键 {
inline constexpr Key<bool> 不打断英雄{"不打断英雄"}; // this hit doesn't interrupt a hero
}

// Implemented by a hero's child "CoreController": with some cores, hits don't interrupt him.
class 受击抗打断 {
public:
	virtual ~受击抗打断() = default;
	virtual bool 尝试消费受击抗打断() = 0; // uses up one charge; false if there is none
};
