#pragma once
#include "engine/core/record.h"

class Node2D;

namespace 攻击键 {
inline constexpr Key<std::int64_t> 普通攻击编号{"普通攻击编号"}; // the same for all hits of one normal attack
}

// Tells a ranged weapon which target to prefer.
class 优先目标提供者 {
public:
	virtual ~优先目标提供者() = default;
	virtual Node2D* 获取优先攻击目标() = 0; // null: the weapon chooses by itself
};

// What a fighter can do with his weapon. He uses the first node below him that implements this. Some functions are only
// for melee or only for ranged weapons.
class 武器组件 {
public:
	virtual ~武器组件() = default;
	// Starts one normal attack now; false if it couldn't.
	virtual bool 手动开始攻击() = 0;
	virtual bool 是否正在攻击() const = 0;
	virtual void 停止攻击并重置() = 0;
	// Lets the weapon attack by its own timer, for fighters who don't use 普攻节奏.
	virtual void 设置自动攻击启用(bool 是否启用) = 0;
	virtual double 获取武器攻击频率() const = 0; // seconds added to the fighter's time between two attacks
	// While a skill moves the weapon, no attack starts.
	virtual void 设置技能动作锁定(bool 是否锁定) = 0;

	// --- Melee
	virtual bool 是否支持连招攻击() const { return false; }
	virtual bool 手动开始连招攻击() { return false; }
	// Call when the holder dies: the weapon flies away. False if it can't.
	virtual bool 尝试开始死亡抛飞(const Record& 攻击数据) { return false; }
	virtual bool 正在死亡抛飞() const { return false; }

	// --- Ranged weapons, which find their targets themselves
	virtual bool 自行索敌() const { return false; }
	virtual bool 是否有可攻击目标() { return false; }
	virtual void 设置优先目标提供者(Ref<优先目标提供者> 提供者) {}
};
