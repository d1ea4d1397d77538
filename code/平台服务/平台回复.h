#pragma once
#include "engine/core/value.h"

// Converts a value from another company's service to trimmed text. Ids and codes may also be whole numbers. Any other
// value gives an empty text.
std::string 回复文本(const Value& 内容);
// The first of these members of a JSON object that isn't empty. Empty if there is none, or if the text isn't an object.
std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员);
