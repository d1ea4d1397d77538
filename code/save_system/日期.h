#pragma once
#include "engine/std.h"

// A date as it is stored, 2026-09-06, or nothing where the text is none. Takes 2026-9-6 and spaces around it too.
// Stored dates order like their texts.
std::optional<std::string> 规范日期(std::string_view 文本);
