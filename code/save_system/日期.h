#pragma once
#include "engine/std.h"

// A date in the form in which it is stored, 2026-09-06; empty if the text isn't a date. Accepts 2026-9-6 and spaces
// around it too. Stored dates can be compared as texts.
std::optional<std::string> 规范日期(std::string_view 文本);
