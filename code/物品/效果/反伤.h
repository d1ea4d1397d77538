#pragma once
#include "engine/core/record.h"

// Stored in 装备效果上下文::标记: the damage that thorns have done to the attacker. A set may heal the wearer by a
// share of this damage.
inline constexpr Key<double> 反伤实际伤害{"套装反伤实际伤害"};
