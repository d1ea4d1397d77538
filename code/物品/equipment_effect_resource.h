#pragma once
#include "engine/core/record.h"
#include "engine/core/resource.h"

class EquipNode;
class Node;
class Stats;
struct HitResult;

// The cause of a report: a swing, a cast of a skill, or just the present frame. Several reports with the same cause are
// shown only once. A default 逻辑触发标识 means the present frame.
struct 逻辑触发标识 {
	enum class 种类 { 帧, 普通攻击, 施法 };
	种类 属于 = 种类::帧;
	ObjectId 来源 = 0; // the attacker's id
	std::int64_t 编号 = 0;
	bool operator==(const 逻辑触发标识&) const = default;
};

// The data of one moment of a fight, such as a hit. It is passed to the effects of a hero's equipment, one after
// another. Fields that don't apply are null.
struct 装备效果上下文 {
	Node* 持有者 = nullptr;
	Stats* 属性节点 = nullptr;
	Node* 目标节点 = nullptr;   // the enemy who was hit, killed, interrupted or has just appeared
	Record* 攻击数据 = nullptr; // the attack itself; before the hit is resolved, effects may change it
	const HitResult* 结算结果 = nullptr;
	逻辑触发标识 标识; // the cause given in all reports of this moment
	Record 标记;       // an effect can leave values here for the effects that are called after it
};

// What an active skill is going to cost the hero. Effects may change it.
struct 主动技能消耗 {
	double 精力 = 0, 生命 = 0;
	// An older name of 精力; some effects still change this field instead. 法力 and 精力 begin with the same value. If
	// effects have changed only 法力, its value is the price.
	double 法力 = 0;
	bool 是否改用生命 = false;
	double 缺精力时倍率 = 1; // multiplies the final price in energy; ignored if the hero pays with health instead
	bool 只是询问 = false;   // only computes the price: pays nothing and draws no random numbers
	Record 标记;             // values that effects have stored while changing the price
};

// What a weapon, a piece of armour or a relic does in a fight. The hero's equipment calls these hooks; each effect
// overrides those that it needs. Each wearer and slot has separate copies, so an effect may keep counters in plain
// fields. In 卸下时失效, an effect must remove everything that it has attached to other nodes.
//
// Effects are called in this order: main weapon, off-hand, helmet, armour, relics, and within an item in the order of
// its list. A hook must not wait for anything.
class EquipmentEffectResource : public Resource {
public:
	// --- Called on a new copy: first 应用等级数据, then 应用重铸. Both return whether they have changed anything.
	// 参数覆盖 has the new values of the fields that change at this level.
	virtual bool 应用等级数据(int 等级, const std::map<Id, Value>& 参数覆盖);
	virtual bool 应用重铸(Id 重铸标识) { return false; }
	// Called after an upgrade or reforge of the same relic: copies the counters from the effect that this one replaces.
	virtual void 接续计数(const EquipmentEffectResource& 之前的) {}

	// --- While it is worn
	virtual void 装备时生效(EquipNode& 装备组件) {}
	virtual void 卸下时失效(EquipNode& 装备组件) {}
	// Called when the hero's equipment has changed or the hero's statuses were cleared. Sets check here whether they
	// are complete.
	virtual void 同步套装状态(EquipNode& 装备组件) {}
	// Called for each stat whenever the stats are computed, after the items' own modifiers. The next effect gets the
	// returned value as its 当前值.
	virtual double 修正最终属性(Id 属性名, double 当前值, EquipNode& 装备组件) { return 当前值; }

	// --- A fight, from before the first enemy appears until all are beaten
	virtual void 敌人遭遇开始(EquipNode& 装备组件) {}
	virtual void 敌人遭遇结束(EquipNode& 装备组件) {}

	// --- Hits that the wearer takes. 受击前处理 may still change the attack. 受击后处理 is also called when the wearer
	// has dodged or parried.
	virtual void 受击前处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}

	// --- Hits that the wearer deals
	virtual void 修改造成伤害前(Node* 目标节点, Record& 攻击数据, EquipNode& 装备组件) {}
	// Changes the basic attack data of the bow. All skills of the bow start from these data.
	virtual void 修正普攻基础快照(Record& 攻击数据) {}
	// Called for all damage by the wearer, including damage that other effects deal by themselves. For a normal hit,
	// 造成有效命中后处理 is called right after this function.
	virtual void 造成任意伤害后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 重置目标连击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}

	// --- Skills, enemies, rewards
	virtual void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode& 装备组件) {}
	// Called when the hero has paid the price. An effect that has changed the price reports here that it has acted.
	virtual void 主动技能支付后处理(const 主动技能消耗& 消耗, EquipNode& 装备组件) {}
	// An enemy has appeared. Only called for the hero who walks in front.
	virtual void 怪物生成后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual double 修改经验收益倍率(double 当前倍率, EquipNode& 装备组件) { return 当前倍率; }
	virtual double 修改经营产出倍率(double 当前倍率, EquipNode& 装备组件) { return 当前倍率; }

	// --- An effect calls one of these when it has really done something. For a relic, its icon is also shown beside
	// the hero.
	void 报告圣遗物实际触发(EquipNode& 装备组件, Id 触发类型) const;
	void 报告装备实际触发(EquipNode& 装备组件, Id 触发类型, const 逻辑触发标识& 标识 = {}) const;

	int 当前等级 = 1;
	Id 当前重铸标识;

	FIELDS(EquipmentEffectResource, Resource)

private:
	friend class 装备特效;
	int _槽位 = -1; // index of the slot; −1: not worn
	bool _已生效 = false;
};
