#pragma once
#include "engine/std.h"

// The layers on which bodies and areas are found, as bits of a mask.
namespace layers {
inline constexpr std::uint32_t World = 1;
inline constexpr std::uint32_t HeroBodies = 2;
inline constexpr std::uint32_t EnemyBodies = 4;
inline constexpr std::uint32_t HeroHurtBoxes = 8;   // what enemies aim at
inline constexpr std::uint32_t EnemyHurtBoxes = 16; // what heroes aim at
inline constexpr std::uint32_t All = 0xffffffff;
}
