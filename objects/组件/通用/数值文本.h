#pragma once
#include "engine/system/text.h"

// A number for players: whole, or with one decimal.
inline std::string 数值文本(double 数值) { return real_text(std::floor(数值 * 10 + 0.5) / 10); }
