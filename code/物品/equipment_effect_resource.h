#pragma once
#include "engine/core/record.h"
#include "engine/core/resource.h"

class EquipNode;
class Node;
class Stats;
struct HitResult;

// The event to which a report belongs: a swing, one use of a skill, or a frame. Several reports of one event are shown
// once. An empty one stands for the present frame.
struct 逻辑触发标识 {
	enum class 种类 { 帧, 普通攻击, 施法 };
	种类 属于 = 种类::帧;
	ObjectId 来源 = 0; // whose swing it was
	std::int64_t 编号 = 0;
	bool operator==(const 逻辑触发标识&) const = default;
};

// One moment of a fight as the effects of a hero's equipment see it, one after another. What a moment does not have is
// null.
struct 装备效果上下文 {
	Node* 持有者 = nullptr;
	Stats* 属性节点 = nullptr;
	Node* 目标节点 = nullptr;   // who was hit, killed, interrupted or has just appeared
	Record* 攻击数据 = nullptr; // the hit's own, which goes on to be resolved
	const HitResult* 结算结果 = nullptr;
	逻辑触发标识 标识; // for reports
	Record 标记;       // what an effect leaves to the later ones of the same moment
};

// What a hero is about to pay for an active skill.
struct 主动技能消耗 {
	double 精力 = 0, 生命 = 0;
	double 法力 = 0; // an older name of 精力: begins equal to it, and counts where only this one was changed
	bool 是否改用生命 = false;
	double 缺精力时倍率 = 1; // on the energy at the end, unless health is paid in place of it
	bool 只是询问 = false;   // nobody pays yet, so luck has no say
	Record 标记;             // which effects took part
};

// What a weapon, a piece of armour or a relic does in a fight. The hero's equipment calls these hooks; a kind of effect
// fills in those that it needs. It runs on copies of its own, made for one wearer and one slot, so an effect may keep
// what it counts in plain fields; everything that it attached elsewhere it takes back in 卸下时失效.
//
// The order is the same everywhere: main weapon, off-hand, helmet, armour, relics, and within an item as its list has
// them. A hook must not wait.
class EquipmentEffectResource : public Resource {
public:
	// --- A new copy is first told the relic's level, with the fields that change there, and then its reforge. Both
	// answer whether anything has changed.
	virtual bool 应用等级数据(int 等级, const std::map<Id, Value>& 参数覆盖);
	virtual bool 应用重铸(Id 重铸标识) { return false; }
	// The same relic was upgraded or reforged: takes over what its effect of the same kind had counted.
	virtual void 接续计数(const EquipmentEffectResource& 之前的) {}

	// --- While it is worn
	virtual void 装备时生效(EquipNode& 装备组件) {}
	virtual void 卸下时失效(EquipNode& 装备组件) {}
	// Whatever he wears has changed, or his statuses were put back: a set looks whether it is complete.
	virtual void 同步套装状态(EquipNode& 装备组件) {}
	// For each stat in each rebuild, after the numbers of the items; what is answered goes to the next effect.
	virtual double 修正最终属性(Id 属性名, double 当前值, EquipNode& 装备组件) { return 当前值; }

	// --- The fight against one event's enemies, from before they come until they are beaten
	virtual void 敌人遭遇开始(EquipNode& 装备组件) {}
	virtual void 敌人遭遇结束(EquipNode& 装备组件) {}

	// --- Hits that the wearer takes. Before: the attack may still be changed. After: also when he dodged or parried.
	virtual void 受击前处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}

	// --- Hits that the wearer deals
	virtual void 修改造成伤害前(Node* 目标节点, Record& 攻击数据, EquipNode& 装备组件) {}
	// The bow's attack data from which all skills of a bow are made.
	virtual void 修正普攻基础快照(Record& 攻击数据) {}
	// Any damage comes first and includes what other effects have dealt on their own.
	virtual void 造成任意伤害后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual void 重置目标连击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}

	// --- Skills, enemies, rewards
	virtual void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode& 装备组件) {}
	virtual void 主动技能支付后处理(const 主动技能消耗& 消耗, EquipNode& 装备组件) {} // for reports: it has been paid
	// Only for the hero who walks in front.
	virtual void 怪物生成后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {}
	virtual double 修改经验收益倍率(double 当前倍率, EquipNode& 装备组件) { return 当前倍率; }
	virtual double 修改经营产出倍率(double 当前倍率, EquipNode& 装备组件) { return 当前倍率; }

	// --- The effect tells that it has really done something. A relic also shows its icon beside the hero.
	void 报告圣遗物实际触发(EquipNode& 装备组件, Id 触发类型) const;
	void 报告装备实际触发(EquipNode& 装备组件, Id 触发类型, const 逻辑触发标识& 标识 = {}) const;

	int 当前等级 = 1;
	Id 当前重铸标识;

	FIELDS(EquipmentEffectResource, Resource)

private:
	friend class 装备特效;
	int _槽位 = -1; // where it is worn
	bool _已生效 = false;
};
