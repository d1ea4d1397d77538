#pragma once
#include "engine/core/value.h"

// The binary form of values in save files. The same value always gives the same bytes, also after it was read back, so
// a checksum over them holds.
std::string write_cbor(const Value& value);

// Nothing when the bytes are not exactly one value as write_cbor makes it.
std::optional<Value> parse_cbor(std::string_view bytes);
