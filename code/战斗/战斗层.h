#pragma once
#include "engine/physics/layers.h"

// The physics layers of fighters' bodies and hurt boxes.
namespace layers {
inline constexpr std::uint32_t HeroBodies = 2;
inline constexpr std::uint32_t EnemyBodies = 4;
inline constexpr std::uint32_t HeroHurtBoxes = 8;   // what enemies aim at
inline constexpr std::uint32_t EnemyHurtBoxes = 16; // what heroes aim at
}
