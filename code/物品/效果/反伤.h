#pragma once
#include "engine/core/record.h"

// In the marks of a moment: what thorns have thrown back at whoever has hit the wearer. A set may turn it into health.
inline constexpr Key<double> 反伤实际伤害{"套装反伤实际伤害"};
