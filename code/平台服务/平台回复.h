#pragma once
#include "engine/std.h"

// What another company's service tells in a JSON object: the first of these members that says anything, as trimmed
// text. Empty where none does, or where it is no object.
std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员);
