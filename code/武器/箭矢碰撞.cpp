#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/武器/arrow_projectile.h"
#include "engine/physics/physics.h"

// What an arrow meets on its way: hurt boxes and the ground.

// True if the arrow hits every enemy in its way, like a hero's arrow. False if it hits only its target, like an enemy's
// arrow aimed at a hero.
bool ArrowProjectile::可命中任意敌人() const {
	if (_允许穿过非锁定受击框) return false;
	if (_发射者 && !_发射者->in_group(分组::敌人)) return true;
	return _目标受击区域 && _目标受击区域->parent() && _目标受击区域->parent()->in_group(分组::敌人);
}

// Calls `测试` for each hurt box that the arrow may hit, beginning with the target. Stops once `测试` returns true.
template <class 调用> void ArrowProjectile::每个候选(调用 测试) const {
	HurtBox* 目标 = 获取当前受击区域();
	if ((目标 && 可命中(*目标) && 测试(*目标)) || !可命中任意敌人()) return;
	for (战斗者& 敌人 : 在场敌人(*tree()).除了(_发射者.get())) {
		HurtBox* 区域 = 敌人.受击框.get();
		if (区域 && 区域 != 目标 && !区域->freeing() && 测试(*区域)) return;
	}
}

HurtBox* ArrowProjectile::检测飞行段命中(Vec2 起点, Vec2 终点) const {
	HurtBox* 命中 = nullptr;
	每个候选([&](HurtBox& 区域) {
		if (途经(区域, 起点, 终点, 锁定落点命中半径)) 命中 = &区域;
		return 命中 != nullptr;
	});
	return 命中;
}

std::optional<ArrowProjectile::箭尖接触> ArrowProjectile::获取箭尖接触(Vec2 起点, Vec2 终点) const {
	std::optional<箭尖接触> 最近;
	每个候选([&](HurtBox& 区域) {
		测试箭尖(区域, 起点, 终点, 最近);
		return false;
	});
	return 最近;
}

void ArrowProjectile::测试箭尖(HurtBox& 区域, Vec2 起点, Vec2 终点, std::optional<箭尖接触>& 最近) const {
	auto 测试 = [&](Shape& 形状, const Transform& 变换, bool 击退宽容) {
		auto 触点 = 寻找触碰(形状, 变换, 起点, 终点);
		if (!触点 || (最近 && 触点->比例 >= 最近->比例)) return;
		bool 允许伤害 = 形状.enabled() || 击退宽容 || (_飞行.游侠箭 && 区域.是否允许游侠无敌帧接触());
		最近 = {触点->比例, 触点->位置, 触点->法线, &区域, &形状, 允许伤害, 击退宽容};
	};
	for (Shape* 形状 : 区域.shapes()) 测试(*形状, 形状->world_transform(), false);
	if (!_飞行.游侠箭) return;
	for (auto& 宽容 : 区域.获取游侠击退宽容形状())
		if (Shape* 形状 = 宽容.形状节点.get()) 测试(*形状, 宽容.变换, true);
}

std::optional<ArrowProjectile::地面接触> ArrowProjectile::检测箭身地面(Vec2 起点, Vec2 终点, double 起始朝向,
                                                                       double 结束朝向) const {
	Vec2 缩放 = world_transform().scale();
	Transform 起始 = Transform::from(起点, 起始朝向, 缩放), 结束 = Transform::from(终点, 结束朝向, 缩放);
	std::optional<地面接触> 最先;
	for (Vec2 本地点 : {箭尖局部偏移, 箭尾局部偏移, Vec2{}}) {
		Vec2 从 = 起始 * 本地点, 路 = 结束 * 本地点 - 从;
		auto 落点 = 检测地面命中(从, 从 + 路);
		if (!落点) continue;
		double 长度平方 = 路.length_squared();
		double 比例 = 长度平方 > 0.0001 ? std::clamp((*落点 - 从).dot(路) / 长度平方, 0.0, 1.0) : 0;
		if (!最先 || 比例 < 最先->比例) 最先 = {比例, *落点, lerp(起点, 终点, 比例), 本地点};
	}
	return 最先;
}

// Fighters don't count as ground. If the ray meets one, it is cast again and ignores him.
std::optional<Vec2> ArrowProjectile::检测地面命中(Vec2 起点, Vec2 终点) const {
	constexpr std::size_t 最多穿过 = 16;
	const Collider* 穿过[最多穿过];
	for (std::size_t i = 0; _飞行.地面检测遮罩 && i < 最多穿过; i++) {
		auto 碰到 = tree()->physics().ray(起点, 终点, {.mask = _飞行.地面检测遮罩, .without = {穿过, i}});
		if (!碰到) break;
		if (!查找属性(碰到->who.get())) return 碰到->point;
		穿过[i] = 碰到->who.get();
	}
	double 地面 = _飞行.兜底地面Y;
	if (起点.y > 地面 || 终点.y < 地面) return {};
	return lerp(起点, 终点, 终点.y > 起点.y ? (地面 - 起点.y) / (终点.y - 起点.y) : 1);
}
