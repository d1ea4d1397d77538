#pragma once
#include "engine/core/math.h"
#include "engine/core/resource.h"

class Node;
class SkillData;
class StatusData;

// What all fighters whom one use of a skill has reached have in common.
struct 破甲连锁 {
	double 伤害 = 0;                // of one burst
	std::vector<ObjectId> 已传染;   // nobody is reached twice
	std::optional<double> 传递半径; // by default that of the effect
	Res<StatusData> 状态;           // what is passed on; by default the status that bursts
	const SkillData* 技能数据 = nullptr;
	int 技能等级 = 1, 施法编号 = 0;
};

// Enemies around a place whom the chain has not reached yet get the status. It ends once its cause is gone.
void 传染范围内敌人(Vec2 中心, double 半径, std::shared_ptr<破甲连锁> 连锁, Node* 来源角色,
                    const Res<StatusData>& 状态数据, double 持续时间);
