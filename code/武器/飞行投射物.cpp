#include "code/武器/飞行投射物.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/攻击键.h"

DEFINE_FIELDS(飞行投射物)

void 飞行投射物::接受目标(const 投射物配置& 配置) {
	_发射者 = 配置.发射者;
	_目标节点 = 配置.目标节点;
	_目标受击区域 = 配置.目标受击区域;
	_攻击数据 = 配置.攻击数据;
	_攻击数据.set(攻击键::远程投掷物伤害, true);
	_瞄准偏移 = 配置.瞄准偏移;
}

Vec2 飞行投射物::获取当前目标位置(Vec2 默认值) const {
	if (_目标节点) return _目标节点->world_position() + _瞄准偏移;
	if (!_目标受击区域) return 默认值;
	auto 角色 = dynamic_cast<Node2D*>(_目标受击区域->parent());
	return (角色 ? *角色 : *_目标受击区域).world_position() + _瞄准偏移;
}

bool 飞行投射物::可命中(const HurtBox& 区域) const { return !_发射者 || 区域.parent() != _发射者.get(); }

std::optional<飞行投射物::触碰> 飞行投射物::寻找触碰(const Shape& 形状, const Transform& 变换, Vec2 起点, Vec2 终点) {
	constexpr double 余量 = 1e-6;
	Rect 范围 = 变换.bounds(形状.bounds());
	Vec2 两端[] = {起点, 终点};
	if (!范围.intersects(Rect::around(两端).grown(余量))) return {};
	auto 触点 = ray_against(形状.outline(), 变换, 起点, 终点);
	if (!触点) return {};
	Vec2 位置 = lerp(起点, 终点, 触点->fraction);
	if (触点->fraction == 0) {
		Vec2 外面 = 起点 + 触点->normal * 范围.size.length();
		if (auto 表面 = ray_against(形状.outline(), 变换, 外面, 起点)) 位置 = lerp(外面, 起点, 表面->fraction);
	}
	return 触碰{触点->fraction, 位置, 触点->normal};
}

bool 飞行投射物::途经(const HurtBox& 区域, Vec2 起点, Vec2 终点, double 无形状距离) {
	bool 有形状 = false;
	for (const Shape* 形状 : 区域.shapes()) {
		if (!形状->enabled()) continue;
		if (寻找触碰(*形状, 形状->world_transform(), 起点, 终点)) return true;
		有形状 = true;
	}
	if (有形状) return false;
	Vec2 路 = 终点 - 起点, 到区域 = 区域.world_position() - 起点;
	double 长度平方 = 路.length_squared(), 比例 = 长度平方 > 0 ? std::clamp(到区域.dot(路) / 长度平方, 0.0, 1.0) : 0;
	return (到区域 - 路 * 比例).length_squared() <= 无形状距离 * 无形状距离;
}
