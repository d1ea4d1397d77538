#pragma once
#include "engine/core/record.h"

class Node;

// What skills, equipment and miracle items ask of a hit before they act on it.

// A swing or a shot of the attacker's own cadence.
bool 是否普通攻击(const Record& 攻击数据);
// Made with a weapon or a skill, or by a core that strikes like one.
bool 是否直接攻击(const Record& 攻击数据);
// One that comes neither from a skill nor from a core, whoever has made it.
bool 是否武器攻击(const Record& 攻击数据);
// Hand to hand. Who has no weapon strikes with his body, and says nothing of how.
bool 是否近身攻击(const Record& 攻击数据);
bool 是否来自敌人(const Record& 攻击数据);
// Summons and what else fights for the player don't count.
bool 是否英雄命中敌人(const Record& 攻击数据, const Node& 承伤角色);
// Summons are worth nothing to those who kill them.
bool 是否有击杀收益(const Node& 死者);
