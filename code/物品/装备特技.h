#pragma once
#include "engine/core/record.h"

class Node2D;

// The attack data of a blow that a piece of equipment strikes by itself. The blow counts as its wearer's and also hits
// those who are invincible for a moment, but doesn't set off equipment that acts on hits.
Record 装备特技攻击(Node2D& 持有者, double 基础伤害, double 击退值, double 击退方向);
// The attack data for hitting back at 对方: true damage, and a push away from the wearer.
Record 装备反击(Node2D& 持有者, const Node2D& 对方, double 伤害, double 击退值 = 0);
