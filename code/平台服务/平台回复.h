#pragma once
#include "engine/core/value.h"

// Converts a value from another company's service to trimmed text. Ids and codes may also be whole numbers. Any other
// value gives an empty text.
std::string 回复文本(const Value& 内容);
// Looks up these members of a JSON object, one after the other, and returns the first text that isn't empty. Returns an
// empty text if there is none, or if `JSON` isn't an object.
std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员);
