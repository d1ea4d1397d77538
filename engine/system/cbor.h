#pragma once
#include "engine/core/value.h"

// The binary form of values in save files. The same value always gives the same bytes, even after it was written and
// read again. So a checksum over the bytes stays valid.
std::string write_cbor(const Value& value);

// Returns nothing unless the bytes are exactly one value as write_cbor writes it.
std::optional<Value> parse_cbor(std::string_view bytes);
