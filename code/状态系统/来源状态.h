#pragma once
#include "engine/core/record.h"

namespace 攻击键 {
inline constexpr Key<Id> 来源状态{"来源状态"}; // the status that does this damage
}
