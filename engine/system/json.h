#pragma once
#include "engine/core/value.h"

// Nothing when the text is not one whole JSON value. Whole numbers stay whole if they fit into 64 bits.
std::optional<Value> parse_json(std::string_view text);

struct JsonStyle {
	std::string_view indent; // For each level, such as "\t"; without one everything stands in one line.
	bool sorted = false;     // Keys in ascending order instead of the dictionary's own.
};
// Reals that JSON cannot hold (infinite, not a number) become null.
std::string write_json(const Value& value, JsonStyle style = {});
