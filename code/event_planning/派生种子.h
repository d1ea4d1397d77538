#pragma once
#include "engine/std.h"

// Makes a seed for one purpose, from 1 to 2147483647, out of the run's own seed and of texts that name the purpose. The
// way it is computed must never change, so that a saved run draws the same after an update.
int 派生种子(std::int64_t 基础种子, std::int64_t 位移, std::initializer_list<std::string_view> 文本列表 = {});
