/*
 * Gives the ranges for the numeric drop settings of an enemy, while their defaults stand in the
 * struct itself.
 */
#include "code/掉落/敌人掉落字段.h"
#include "code/掉落/item_drop_entry.h"
#include "code/掉落/掉落池.h"
#include "code/物品/item_resource.h"
#include "engine/tree/packed_scene.h"

// Each range covers one field alone, so keeping a 最小 at or below its 最大 is up to the data. Both
// coin angles stay between -89 and -1, which leaves out level and exactly vertical throws.
DEFINE_FIELDS(敌人掉落字段, field_range("掉落经验值", 0, 999999), field_range("掉落经营产出", 0, 999999),
              field_range("金币最小掉落数量", 0, 999), field_range("金币最大掉落数量", 0, 999),
              field_range("金币正态分布峰值", 0, 999), field_range("金币少量掉落概率", 0, 1),
              field_range("金币少量掉落数量", 0, 999), field_range("金币大量掉落概率", 0, 1),
              field_range("金币大量掉落数量", 0, 999), field_range("单种货币表现实体上限", 1, 5),
              field_range("金币喷射最小速度", 0, 2000), field_range("金币喷射最大速度", 0, 2000),
              field_range("金币喷射最小角度", -89, -1), field_range("金币喷射最大角度", -89, -1),
              field_range("最大掉落数量", 1, 99), field_range("物品身后出生偏移", 0, 64),
              field_range("物品出生水平散布", 0, 64), field_range("物品喷射最小水平速度", 0, 1200),
              field_range("物品喷射最大水平速度", 0, 1200), field_range("物品喷射水平散布", 0, 200),
              field_range("物品喷射最小上抛速度", 0, 1200), field_range("物品喷射最大上抛速度", 0, 1200),
              field_range("奇迹物掉落概率", 0, 1))
