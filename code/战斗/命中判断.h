#pragma once
#include "engine/core/record.h"

class Node;

// What skills, equipment and miracle items ask of a hit before they act on it.

// A swing or shot of normal attacks, not of a skill.
bool 是否普通攻击(const Record& 攻击数据);
// Made with a weapon or a skill, or by a core that strikes like one.
bool 是否直接攻击(const Record& 攻击数据);
// A melee or ranged hit that comes neither from a skill nor from a core.
bool 是否武器攻击(const Record& 攻击数据);
// A melee hit. Attackers without a weapon leave the attack type empty; that counts as melee.
bool 是否近身攻击(const Record& 攻击数据);
bool 是否来自敌人(const Record& 攻击数据);
// Hits by summons and other allies of the heroes don't count.
bool 是否英雄命中敌人(const Record& 攻击数据, const Node& 承伤角色);
// False for summoned enemies: killing them brings no rewards.
bool 是否有击杀收益(const Node& 死者);
