#pragma once
#include "code/状态系统/status_effect_data.h"
#include "engine/core/math.h"

class Node;
class SkillData;
class StatusData;
class Tree;

// What all fighters whom one use of a skill has reached have in common.
struct 破甲连锁 {
	double 伤害 = 0;                // of one burst
	std::vector<ObjectId> 已传染;   // nobody is reached twice
	std::optional<double> 传递半径; // by default that of the effect
	Res<StatusData> 状态;           // what is passed on; by default the status that bursts
	const SkillData* 技能数据 = nullptr;
	int 技能等级 = 1, 施法编号 = 0;
};

// When its time runs out, the fighter's armour bursts: that hurts him, throws him up, and gives the status to enemies
// nearby.
class ArmorBreakChainStatusEffectData : public StatusEffectData {
public:
	// Enemies around a place whom the chain has not reached yet get the status. It ends once its cause is gone.
	static void 传染范围内敌人(Vec2 中心, double 半径, std::shared_ptr<破甲连锁> 连锁, Node* 来源角色,
	                           const Res<StatusData>& 状态数据, double 持续时间);

	void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const override;

	double 默认传递半径 = 50;
	double 向上弹起倍率 = 2;
	double 传递伤害比例 = 1; // of the chain's damage

	FIELDS(ArmorBreakChainStatusEffectData, StatusEffectData, 默认传递半径, 向上弹起倍率, 传递伤害比例)

private:
	void 造成伤害(StatusController& 控制器, const StatusInstance& 实例, Vec2 位置) const;
};
