#pragma once
#include "engine/core/record.h"

class Node2D;

// Returns the attack data for a special attack of a piece of equipment. The attack counts as the wearer's own and
// ignores short invincibility. It doesn't trigger equipment that acts on hits.
Record 装备特技攻击(Node2D& 持有者, double 基础伤害, double 击退值, double 击退方向);
// Returns the attack data for hitting 对方 back: true damage, and a push away from the wearer.
Record 装备反击(Node2D& 持有者, const Node2D& 对方, double 伤害, double 击退值 = 0);
