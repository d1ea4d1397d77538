#pragma once
#include "engine/core/id.h"

// The ids of the heroes, used everywhere, also in saves.
namespace 角色标识 {
inline constexpr Id 战士 = "warrior_1", 游侠 = "ranger_1";
inline constexpr std::array<Id, 2> 全部{战士, 游侠};
}
