#include "code/物品/计数特技.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/敌人招式.h"
#include "code/物品/equip_node.h"
#include "engine/physics/physics.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(计数特技, field_range("触发攻击次数", 1, 20))

void 计数特技::造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {
	if (!_计数.记入(上下文, 触发攻击次数, 仅普通近战触发)) return;
	const 一次 特技{装备组件.获取持有者(), 上下文.目标节点, 上下文.攻击数据->get(攻击键::击退方向, 1) < 0 ? -1.0 : 1.0};
	// Waits until this hit is completely handled. Otherwise its knockback would replace the stronger knockback of the
	// special attack.
	装备组件.defer([自己 = Ref(this), 特技] {
		if (自己 && 特技.持有者) 自己->施展(特技);
	});
}

Vec2 计数特技::一次::持有者大小() const {
	const Vec2 大小 = 持有者->world_transform().scale();
	return {std::abs(大小.x), std::abs(大小.y)};
}

Vec2 计数特技::一次::身前(Vec2 偏移) const { return 敌人招式::身上位置(*持有者, 偏移, 朝向); }

static bool 含有(const Outline& 形状, Vec2 点) {
	if (形状.kind == ShapeKind::Circle) return 点.length() <= 形状.radius;
	return std::abs(点.x) <= 形状.size.x / 2 && std::abs(点.y) <= 形状.size.y / 2;
}

std::vector<Ref<HurtBox>> 计数特技::范围内(const 一次& 特技, const Outline& 形状, const Transform& 处) const {
	std::vector<Ref<HurtBox>> 全部;
	Node2D& 持有者 = *特技.持有者;
	HurtBox* 先 = 碰到的受击框(特技.触发目标.alive(), 持有者);
	if (先 && 含有(形状, 处.inverse() * 先->world_position())) 全部.push_back(先);
	constexpr int 最多 = 48;
	for (auto& 区域 : 持有者.tree()->physics().areas_in(形状, 处, {.mask = 攻击遮罩, .most = 最多})) {
		Ref<HurtBox> 受击框 = 碰到的受击框(区域.alive(), 持有者);
		if (受击框 && std::ranges::find(全部, 受击框) == 全部.end()) 全部.push_back(受击框);
	}
	return 全部;
}
