#pragma once
#include "engine/core/value.h"

// What another company's service tells, as trimmed text; ids and codes may come as whole numbers. Empty where it is
// anything else.
std::string 回复文本(const Value& 内容);
// The first of these members of a JSON object that isn't empty. Empty where all are, or where the text is no object.
std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员);
