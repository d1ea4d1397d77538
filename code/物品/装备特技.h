#pragma once
#include "engine/core/record.h"

class Node2D;

// A blow that a piece of equipment strikes by itself, with damage and knockback of its own. It is resolved like one of
// its wearer's, also against those who are invincible for a moment, but wakes no equipment that acts on hits.
Record 装备特技攻击(Node2D& 持有者, double 基础伤害, double 击退值, double 击退方向);
// True damage in return for a hit, which pushes the other one away.
Record 装备反击(Node2D& 持有者, const Node2D& 对方, double 伤害, double 击退值 = 0);
