#pragma once
#include "engine/std.h"

// Derives a seed for one purpose from the run's seed and some texts that name the purpose. The result is between 1 and
// 2147483647. Never change the algorithm: a saved run must draw the same numbers after an update.
int 派生种子(std::int64_t 基础种子, std::int64_t 位移, std::initializer_list<std::string_view> 文本列表 = {});
