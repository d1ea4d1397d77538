#pragma once
#include "code/战斗/永久货币敌人.h"
#include "engine/core/resource.h"

class ItemDropEntry;
class ItemResource;
class PackedScene;
class 掉落池;

// The rewards for killing an enemy. The enemy's scene sets them like his other fields. The run may change them until
// they are paid.
struct 敌人掉落字段 {
	bool 是否提供击杀收益 = true;
	bool 是否广播击败事件 = true;
	永久货币敌人类型枚举 永久货币敌人类型 = 永久货币敌人类型枚举::普通敌人;
	Res<ItemResource> 奇迹晶石物品; // only bosses drop one
	int 掉落经验值 = 0;             // each living hero gets this much
	int 掉落经营产出 = 0;

	// --- Coins. The range from 最小 to 最大 is only used if the chances of a small and a large amount are both 0
	int 金币最小掉落数量 = 0, 金币最大掉落数量 = 0, 金币正态分布峰值 = 0;
	double 金币少量掉落概率 = 0;
	int 金币少量掉落数量 = 0;
	double 金币大量掉落概率 = 0;
	int 金币大量掉落数量 = 0;
	int 额外金币 = 0;                                // always added to the amount; set during a run, not in data
	Res<PackedScene> 金币掉落场景, 渡鸦铜币掉落场景; // null: the usual scenes
	int 单种货币表现实体上限 = 5;
	Vec2 金币出生偏移{0, -8}, 金币掉落缩放{3, 3};
	double 金币喷射最小速度 = 160, 金币喷射最大速度 = 280; // px/s
	double 金币喷射最小角度 = -82, 金币喷射最大角度 = -26; // degrees

	// --- Items, thrown behind the enemy
	std::vector<Res<ItemDropEntry>> 掉落物品列表;
	int 最大掉落数量 = 2; // at most this many rows of the table drop something
	Vec2 物品爆出中心偏移{0, -18};
	double 物品身后出生偏移 = 8, 物品出生水平散布 = 12;
	double 物品喷射最小水平速度 = 180, 物品喷射最大水平速度 = 260, 物品喷射水平散布 = 44;
	double 物品喷射最小上抛速度 = 520, 物品喷射最大上抛速度 = 660;
	Res<掉落池> 奇迹物掉落池, 圣遗物掉落池; // null: none
	bool 使用池默认概率 = true;
	double 奇迹物掉落概率 = 0.005; // used if 使用池默认概率 is off

	STRUCT_FIELDS(敌人掉落字段, 是否提供击杀收益, 是否广播击败事件, 永久货币敌人类型, 奇迹晶石物品, 掉落经验值,
	              掉落经营产出, 金币最小掉落数量, 金币最大掉落数量, 金币正态分布峰值, 金币少量掉落概率,
	              金币少量掉落数量, 金币大量掉落概率, 金币大量掉落数量, 金币掉落场景, 渡鸦铜币掉落场景,
	              单种货币表现实体上限, 金币出生偏移, 金币掉落缩放, 金币喷射最小速度, 金币喷射最大速度,
	              金币喷射最小角度, 金币喷射最大角度, 掉落物品列表, 最大掉落数量, 物品爆出中心偏移, 物品身后出生偏移,
	              物品出生水平散布, 物品喷射最小水平速度, 物品喷射最大水平速度, 物品喷射水平散布, 物品喷射最小上抛速度,
	              物品喷射最大上抛速度, 奇迹物掉落池, 圣遗物掉落池, 使用池默认概率, 奇迹物掉落概率)
};
