#pragma once
#include "engine/std.h"

// A seed for one thing of a run, from 1 to 2147483647, made from the run's own and from what names the thing. It never
// changes, so that a saved run draws the same after an update.
int 派生种子(std::int64_t 基础种子, std::int64_t 位移, std::initializer_list<std::string_view> 文本列表 = {});
