#include "code/技能系统/runtime/普攻数值.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/武器/武器.h"

std::optional<普攻数值> 获取普攻数值(const 战斗者& 角色) {
	auto 手中 = 角色.first<武器>(Node::Order::BreadthFirst);
	if (!手中) return {};
	double 加成 = 角色.属性节点 ? 角色.属性节点->获取武器伤害加成() : 0;
	return 普攻数值{std::max(手中->基础伤害, 0.0) + 加成, 手中->暴击伤害倍率};
}

double 获取普攻伤害(const 战斗者& 角色) { return 获取普攻数值(角色).value_or(普攻数值()).基础伤害; }
