#pragma once
#include "code/战斗/攻击键.h"
#include "code/武器/武器组件.h"
#include "code/物品/equipment_effect_resource.h"

// Counts the wearer's normal attacks that deal damage, for equipment that acts on every n-th of them. An attack that
// hits several enemies counts once.
class 命中计数 {
public:
	// Call this in 造成有效命中后处理. Returns true for every n-th attack.
	bool 记入(const 装备效果上下文& 上下文, int 每几次, bool 仅近战) {
		const Record& 攻击 = *上下文.攻击数据;
		if (仅近战 && 攻击.get(攻击键::攻击类型) != Id("近战")) return false;
		auto 编号 = 攻击.get(攻击键::普通攻击编号);
		if (编号 <= 0 || std::exchange(_最近编号, 编号) == 编号) return false;
		if (++_次数 < std::max(每几次, 1)) return false;
		_次数 = 0;
		return true;
	}
	void 重置() { *this = {}; }

private:
	int _次数 = 0;
	std::int64_t _最近编号 = 0;
};
