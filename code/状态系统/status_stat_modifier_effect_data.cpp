/*
 * Registers ranges for the ten numbers of the stat modifier effect; the one for the attack
 * interval factor starts at 0.05, not at 0.
 */
#include "code/状态系统/status_stat_modifier_effect_data.h"

DEFINE_FIELDS(StatusStatModifierEffectData, field_range("伤害承受倍率", 0, 10), field_range("攻击间隔倍率", 0.05, 10),
              field_range("临时防御加成", -999999, 999999), field_range("护甲百分比", 0, 100),
              field_range("造成伤害倍率", 0, 10), field_range("最终伤害倍率", 0, 10),
              field_range("受到治疗倍率", 0, 10), field_range("护甲获取倍率", 0, 10), field_range("连击数加成", 0, 10),
              field_range("连击冷却缩减", 0, 10))
