#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"

class Node;

// How strong the enemies of a run are: one factor for their health and their damage. The run's difficulty decides it,
// unless an enemy has a setting of its own.
namespace 敌人难度 {
Res<EventDifficultyProfileData> 获取当前难度配置(const Node& 询问者); // null outside of a run
double 解析难度倍率(敌人难度档位枚举 生效标准, const EventDifficultyProfileData* 配置);
double 取档位倍率(敌人难度档位枚举 档位);
// The strength for difficulties that don't define one themselves.
敌人难度档位枚举 解析路由表档位(const EventDifficultyProfileData* 配置);
}
