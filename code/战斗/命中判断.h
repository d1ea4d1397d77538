#pragma once
#include "engine/core/record.h"

class Node;

// Conditions that skills, equipment and miracle items check before they react to a hit.

// True for a swing or shot of a normal attack, false for a skill.
bool 是否普通攻击(const Record& 攻击数据);
// True if the attack type is melee, ranged or skill. The hits of some cores have these types too.
bool 是否直接攻击(const Record& 攻击数据);
// A melee or ranged hit that comes neither from a skill nor from a core.
bool 是否武器攻击(const Record& 攻击数据);
// A melee hit. Attackers without a weapon leave the attack type empty; that counts as melee.
bool 是否近身攻击(const Record& 攻击数据);
bool 是否来自敌人(const Record& 攻击数据);
// False for hits by summons and other allies of the heroes.
bool 是否英雄命中敌人(const Record& 攻击数据, const Node& 承伤角色);
// False for summoned enemies: killing them brings no rewards.
bool 是否有击杀收益(const Node& 死者);
