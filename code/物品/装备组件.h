#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/技能消耗.h"
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class Node;
class 物品定义;

// A hero's equipment, as fights and the hero's growth see it. Implemented by the hero's child "Equip_node".
class 装备组件 {
public:
	virtual ~装备组件() = default;
	Signal<> 装备已刷新; // emitted after equipment or stats have changed

	// --- Hits that the hero takes or deals
	virtual void 处理拥有者受击前(Record& 攻击数据) = 0;
	virtual void 处理拥有者受击后(Record& 攻击数据, const HitResult& 结果) = 0;
	virtual void 处理拥有者造成任意伤害(Node& 目标, Record& 攻击数据, const HitResult& 结果) = 0;
	virtual void 处理拥有者造成有效命中(Node& 目标, Record& 攻击数据, const HitResult& 结果) = 0;
	virtual void 处理拥有者击杀(Node& 目标, Record& 攻击数据, const HitResult& 结果) = 0;

	// Call before a hit by the hero is resolved, so that effects can change the hit. A skill that changes the hit
	// itself must do so before this call.
	virtual void 处理拥有者造成伤害前(Node& 目标, Record& 攻击数据) {}
	// Changes the basic attack data of the hero's bow. All skills of the bow start from these data.
	virtual void 修正普攻基础快照(Record& 攻击数据) {}
	// Call when a skill of the hero has interrupted an enemy's combo.
	virtual void 处理拥有者重置目标连击(Node& 目标) {}

	// Call for the hero who walks in front when a new enemy has appeared.
	virtual void 处理怪物生成(Node& 怪物) {}

	// --- Growth and rewards
	// Sets the hero's stats for the present level, without equipment. The names are those of the fields of Stats.
	virtual void 设置等级基础属性(std::span<const std::pair<Id, double>> 属性表, bool 初始化当前资源 = false) = 0;
	virtual double 获取经验收益倍率() const { return 1; }
	virtual double 获取经营产出倍率() const { return 1; }
	virtual 消耗支付结果 尝试支付主动技能消耗(double 精力消耗, double 生命消耗 = 0) = 0;
	// Returns what the hero would have to pay for an active skill. Called in every frame, so it pays nothing and draws
	// no random numbers.
	virtual 消耗支付结果 询问主动技能消耗(double 精力消耗, double 生命消耗 = 0) { return {}; }

	// --- What the hero wears, by slots such as "主武器"
	virtual 操作结果 设置装备资源(Id 槽位名, const Res<物品定义>& 新装备) = 0;
	virtual std::vector<Res<物品定义>> 获取已装备资源列表() const { return {}; } // without empty slots
	// The node that shows a slot's piece on the hero; null if there is none.
	virtual Node* 获取槽位实例节点(Id 槽位名) const { return nullptr; }
};
