#pragma once
#include "engine/core/math.h"
#include "engine/core/resource.h"

class Node;
class SkillData;
class StatusData;

// Data shared by all fighters whom the armour burst of one cast reaches.
struct 破甲连锁 {
	double 伤害 = 0;                // damage of each burst
	std::vector<ObjectId> 已传染;   // fighters reached so far; nobody is reached twice
	std::optional<double> 传递半径; // empty: the effect's own radius
	Res<StatusData> 状态;           // the status that is passed on; null: the status that has burst
	const SkillData* 技能数据 = nullptr;
	int 技能等级 = 1, 施法编号 = 0;
};

// Gives the status to all enemies within the radius whom the chain has not reached yet. Does nothing once 来源角色 is
// gone.
void 传染范围内敌人(Vec2 中心, double 半径, std::shared_ptr<破甲连锁> 连锁, Node* 来源角色,
                    const Res<StatusData>& 状态数据, double 持续时间);
