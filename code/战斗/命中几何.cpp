#include "code/战斗/命中几何.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "engine/physics/physics.h"

HurtBox* 碰到的受击框(Node* 碰到的, const Node2D& 自己) {
	for (Node* 附近 : {碰到的, 碰到的 ? 碰到的->parent() : nullptr}) {
		HurtBox* 受击区域 = 附近 && 附近 != &自己 ? 查找受击框(*附近) : nullptr;
		if (受击区域 && 受击区域->parent() != &自己) return 受击区域;
	}
	return nullptr;
}

std::optional<目标数据> 建立目标(Node2D* 碰到的, const Node2D& 自己) {
	if (!碰到的 || 碰到的 == &自己 || 碰到的->parent() == &自己) return {};
	HurtBox* 受击区域 = 碰到的受击框(碰到的, 自己);
	auto 位置节点 = 受击区域 ? dynamic_cast<Node2D*>(受击区域->parent()) : nullptr;
	if (!位置节点) 位置节点 = 碰到的;
	目标数据 目标{受击区域, 位置节点, 受击区域 ? 受击点(*受击区域) : 位置节点->world_position()};
	return 目标仍存活(目标) ? std::optional(目标) : std::nullopt;
}

bool 目标仍存活(const 目标数据& 目标) {
	Node* 谁 = 目标.受击区域.get();
	if (!谁) 谁 = 目标.位置节点.get();
	return !谁 || 仍存活(谁);
}

static const Shape* 开启的形状(const Collider& 谁) {
	for (const Shape* 形状 : 谁.shapes())
		if (形状->enabled()) return 形状;
	return nullptr;
}

Vec2 受击点(const HurtBox& 受击区域) {
	const Shape* 形状 = 开启的形状(受击区域);
	return 形状 ? 形状->world_position() : 受击区域.world_position();
}

double 形状半径(const Collider& 谁, 矩形量法 量法) {
	const Shape* 形状 = 开启的形状(谁);
	switch (形状 ? 形状->kind() : ShapeKind::Polygon) {
	case ShapeKind::Rectangle: {
		Vec2 大小 = 形状->size();
		return (量法 == 矩形量法::到角 ? 大小.length() : std::max(大小.x, 大小.y)) / 2;
	}
	case ShapeKind::Circle: return 形状->radius();
	case ShapeKind::Capsule: return std::max(形状->radius(), 形状->height() / 2);
	case ShapeKind::Polygon: return 0;
	}
	return 0;
}

double 最大缩放(const CanvasNode& 谁) {
	Vec2 缩放 = 谁.world_transform().scale();
	return std::max(std::abs(缩放.x), std::abs(缩放.y));
}

bool 经过(Vec2 起点, Vec2 终点, Vec2 点, double 半径) {
	Vec2 路 = 终点 - 起点;
	double 长度平方 = 路.length_squared();
	double 位置 = 长度平方 > 0.001 ? std::clamp((点 - 起点).dot(路) / 长度平方, 0.0, 1.0) : 1;
	return (起点 + 路 * 位置).distance_to(点) <= std::max(半径, 0.001);
}

bool 伸入圆内(const Collider& 谁, Vec2 圆心, double 半径) {
	const Hull 圆(Outline::circle(半径), {});
	return std::ranges::any_of(谁.shapes(), [&](const Shape* 形状) {
		Transform 位置 = 形状->world_transform();
		const Vec2 相距 = std::exchange(位置.origin, {}) - 圆心;
		return 形状->enabled() && overlap(圆, Hull(形状->outline(), 位置), 相距);
	});
}

void 扫过(Node2D& 飞行物, Vec2 起点, const std::function<void(HurtBox&)>& 碰到) {
	constexpr double 采样间距 = 8; // px; less than any hurt box, so that none slips between two samples
	Physics& 物理 = 飞行物.tree()->physics();
	const Vec2 终点 = 飞行物.world_position();
	const int 步数 = std::max(int(std::ceil(起点.distance_to(终点) / 采样间距)), 1);
	for (int i = 0; i <= 步数; i++)
		飞行物.each([&](Node& 节点) {
			auto 形状 = dynamic_cast<Shape*>(&节点);
			if (!形状 || !形状->enabled()) return;
			Transform 位置 = 形状->world_transform();
			位置.origin += lerp(起点, 终点, double(i) / 步数) - 终点;
			for (auto& 区域 : 物理.areas_in(形状->outline(), 位置))
				if (auto 受击框 = dynamic_cast<HurtBox*>(区域.alive())) 碰到(*受击框);
		});
}
