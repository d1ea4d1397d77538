#pragma once
#include "engine/std.h"

// The layers on which bodies and areas are found, as bits of a mask. The game defines further layers in its own code.
namespace layers {
inline constexpr std::uint32_t World = 1, All = 0xffffffff;
}
