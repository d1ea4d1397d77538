/*
 * Registers the fields of a weapon and of its attack clip entries, with value ranges for several
 * numbers.
 */
#include "code/武器/武器.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(NormalAttackAnimationEntry, field_range("权重", 0, 999))
DEFINE_FIELDS(武器, field_range("基础伤害", 0, 9999), field_range("击退值", 0, 9999),
              field_range("暴击伤害倍率", 1, 10), field_range("攻击频率", 0, 10),
              field_range("额外飞行速度", -9999, 9999), field_range("额外抛物线高度", -9999, 9999),
              field_range("射击延迟", 0, 10))
