#pragma once
#include "engine/std.h"

// The layers on which bodies and areas are found, as bits of a mask. A game adds its own.
namespace layers {
inline constexpr std::uint32_t World = 1, All = 0xffffffff;
}
