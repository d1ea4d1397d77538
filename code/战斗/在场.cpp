#include "code/战斗/在场.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"

bool 仍存活(Node* 对象) {
	if (!对象 || 对象->freeing()) return false;
	Stats* 属性 = 查找属性(对象);
	return !属性 || 属性->是否存活();
}

static bool 是否我方(const Node& 谁) { return 谁.in_group(分组::主角色) || 谁.in_group(分组::我方召唤单位); }
bool 是否同一方(const Node& 一个, const Node& 另一个) { return 是否我方(一个) == 是否我方(另一个); }

std::optional<HitResult> 击中(Node& 对象, Record 攻击数据) {
	HurtBox* 受击框 = 仍存活(&对象) ? 查找受击框(对象) : nullptr;
	if (!受击框) return {};
	return 受击框->受到武器伤害(攻击数据);
}

bool 隔着敌人(const Node2D& 自己, const Node2D& 对方, double 同排高度, double 两端余量, Id 组) {
	const Vec2 从 = 自己.world_position();
	auto [左, 右] = std::minmax({从.x, 对方.world_position().x});
	for (Node2D& 谁 : 在场敌人<Node2D>(*自己.tree(), 组).除了(&自己)) {
		const Vec2 处 = 谁.world_position();
		if (处.x > 左 + 两端余量 && 处.x < 右 - 两端余量 && std::abs(处.y - 从.y) <= 同排高度) return true;
	}
	return false;
}

Node2D* 领队(const Tree& 树, Id 组) {
	return 在场英雄<Node2D>(树, 组).最近([](Node2D& 英雄) {
		auto 角色 = dynamic_cast<主角色*>(&英雄);
		return 角色 && 角色->存档角色标识 == 角色标识::战士 ? 0 : 1;
	});
}

// --- Shapes

void 在场条件::矩形内(Rect 矩形) {
	const Vec2 终点 = 矩形.end();
	低 = {std::max(低.x, 矩形.position.x), std::max(低.y, 矩形.position.y)};
	高 = {std::min(高.x, 终点.x), std::min(高.y, 终点.y)};
	有范围 = true;
}

void 在场条件::圆内(Vec2 中心, double 最远) {
	圆心 = 中心;
	半径 = 最远;
	有范围 = true;
}

void 在场条件::前方(Vec2 起点, double 朝向) {
	if (朝向 < 0)
		高.x = std::min(高.x, std::nextafter(起点.x, -无穷));
	else
		低.x = std::max(低.x, std::nextafter(起点.x, 无穷));
	有范围 = true;
}

const Stats* 在场条件::属性(Node2D& 谁) { return 查找属性(&谁); }

bool 在场条件::符合(const Node2D& 谁, const Stats* 属性) const {
	if (&谁 == 除外 || (仅存活 && 属性 && !属性->是否存活())) return false;
	if (!有范围) return true;
	const Vec2 位置 = 谁.world_position();
	const bool 在矩形内 = 位置.x >= 低.x && 位置.y >= 低.y && 位置.x <= 高.x && 位置.y <= 高.y;
	return 在矩形内 && 位置.distance_to(圆心) <= 半径;
}
