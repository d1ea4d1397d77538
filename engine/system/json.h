#pragma once
#include "engine/core/value.h"

// Returns nothing if the text is not exactly one JSON value. Numbers without a fraction become whole numbers if they
// fit into 64 bits.
std::optional<Value> parse_json(std::string_view text);

struct JsonStyle {
	std::string_view indent; // Indentation of each level, such as "\t". If empty, the output is a single line.
	bool sorted = false;     // Sorts the keys instead of writing them in the dictionary's order.
};
// Reals that JSON cannot hold (infinite, not a number) become null.
std::string write_json(const Value& value, JsonStyle style = {});
