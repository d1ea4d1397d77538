#pragma once
#include <cstdint>

// How many times this program has allocated memory.
std::uint64_t allocations();
