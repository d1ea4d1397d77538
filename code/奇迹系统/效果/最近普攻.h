#pragma once
#include "code/战斗/战斗者.h"
#include "code/武器/武器组件.h"

// Remembers the last normal attack of each attacker. Effects use this to act only once for an attack that hits several
// enemies. An attack without an id always counts as a new one. The attack data must contain the attacker.
class 最近普攻 {
public:
	bool 是(const Record& 攻击数据) const {
		const auto 编号 = 攻击数据.get(攻击键::普通攻击编号);
		auto 找到 = _编号.find(攻击者(攻击数据));
		return 编号 > 0 && 找到 != _编号.end() && 找到->second == 编号;
	}
	void 记下(const Record& 攻击数据) { _编号[攻击者(攻击数据)] = 攻击数据.get(攻击键::普通攻击编号); }

private:
	static ObjectId 攻击者(const Record& 攻击数据) { return 查找攻击者(攻击数据)->object_id(); }
	std::map<ObjectId, std::int64_t> _编号;
};
