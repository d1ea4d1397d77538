#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(RangerCombatController, field_range("连续命中要求", 1, 10), field_range("标记持续时间", 0.1, 30),
              field_range("标记直接伤害倍率", 1, 5), field_range("标记显示倍率", 0.1, 6))
