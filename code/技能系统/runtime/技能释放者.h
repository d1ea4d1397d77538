#pragma once
#include "code/战斗/hit_result.h"

class Node;
class Resource;

// The interface through which fights use a fighter's skills; his child "SkillCaster" implements it.
class 技能释放者 {
public:
	virtual ~技能释放者() = default;

	// --- Hits. 处理造成伤害前 may change the attack data, which are a copy.
	virtual void 处理造成伤害前(Node& 目标, Record& 攻击数据) = 0;
	virtual void 通知造成有效命中(Node& 目标, const Record& 攻击数据, const HitResult& 结果) = 0;
	virtual void 通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果) = 0;

	// --- Locks and pauses
	virtual void 设置施法锁定来源(Id 来源标识, bool 是否锁定) = 0;
	virtual void 设置事件暂停(bool 是否暂停) = 0;

	// --- Loot of enemies
	virtual double 获取物品掉落概率倍率(Node& 敌人, const Resource& 掉落条目, const Record& 攻击数据) { return 1; }
	virtual int 获取物品掉落额外数量(Node& 敌人, const Resource& 掉落条目, const Resource& 物品,
	                                 const Record& 攻击数据) {
		return 0;
	}
};
