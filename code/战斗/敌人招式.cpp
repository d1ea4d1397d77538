#include "code/战斗/敌人招式.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/遭遇执行.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/physics/physics.h"
#include "engine/tree/packed_scene.h"

namespace 敌人招式 {

HurtBox* 最近受击框(const Node2D& 自己) {
	auto 距离 = [&](const 战斗者& 英雄) {
		const HurtBox* 受击区域 = 英雄.受击框.alive();
		return 受击区域 ? (受击点(*受击区域) - 自己.world_position()).length_squared() : 在场条件::无穷;
	};
	auto 英雄 = 在场英雄<战斗者>(*自己.tree()).最近(距离);
	return 英雄 ? 英雄->受击框.get() : nullptr;
}

Vec2 身上位置(const Node2D& 自己, Vec2 偏移, double 朝向) {
	Vec2 缩放 = 自己.world_transform().scale();
	return 自己.world_position() + 偏移 * Vec2{std::abs(缩放.x) * (朝向 < 0 ? -1 : 1), std::abs(缩放.y)};
}

// --- Leaps

double 弹起速度(double 高度) { return -std::sqrt(2 * Physics::gravity * 高度); }

跃起 跃向(Vec2 起点, Vec2 落点, double 最高点, double 最大水平速度) {
	double 最高点Y = std::min(起点.y, 落点.y) - 最高点;
	double 上升 = std::max(起点.y - 最高点Y, 1.0), 下落 = std::max(落点.y - 最高点Y, 1.0);
	double 竖直 = 弹起速度(上升), 水平 = 落点.x - 起点.x;
	double 飞行时间 = -竖直 / Physics::gravity + std::sqrt(2 * 下落 / Physics::gravity);
	return {水平 < 0 ? -1.0 : 1.0, std::min(std::abs(水平) / std::max(飞行时间, 0.05), 最大水平速度), 竖直};
}

// --- Strikes

Record 攻击数据(战斗者& 攻击者, const 特殊一击& 一击) {
	Record 数据;
	数据.set(攻击键::基础伤害, std::max(一击.伤害, 0.0));
	数据.set(攻击键::击退值, std::max(一击.击退值, 0.0));
	数据.set(攻击键::击退方向, 一击.方向);
	数据.set(攻击键::暴击伤害倍率, 2.0);
	数据.set(攻击键::攻击者, 攻击者);
	数据.set(攻击键::攻击者属性, 攻击者.属性节点);
	if (一击.强制击退) 数据.set(攻击键::强制击退反馈, true);
	return 数据;
}

void 命中后添加状态(HurtBox& 受击区域, const HitResult& 结果, const Res<StatusData>& 状态, double 持续时间,
                    Node& 来源) {
	if (!状态 || !有效命中(结果) || 结果.是否死亡) return;
	if (Stats* 属性 = 查找属性(&受击区域); 属性 && 属性->是否存活()) 属性->添加状态(状态, 持续时间, &来源);
}

// --- Allies

std::optional<Vec2> 入场位置(const Node& 召唤者, Vec2 偏移) {
	auto 事件 = singleton<Event_system>(召唤者);
	Vec2 位置 = 事件 ? 事件->获取事件敌人生成位置(0, 偏移) : Vec2{在场条件::无穷, 在场条件::无穷};
	return std::isinf(位置.x) ? std::nullopt : std::optional(位置);
}

Node2D* 召唤(const Node2D& 召唤者, const Res<PackedScene>& 场景, Vec2 位置, const 召唤方式& 方式) {
	auto 新的 = 场景 && 召唤者.parent() ? 场景->make<Node2D>() : nullptr;
	if (!新的) return nullptr;
	新的->set_scale(方式.缩放);
	if (auto 掉落 = dynamic_cast<敌人掉落字段*>(新的.get()); 掉落 && !方式.提供击杀收益)
		掉落->是否提供击杀收益 = 掉落->是否广播击败事件 = false;
	auto& 召唤物 = 遭遇执行::放入世界(std::move(新的), *召唤者.parent(), 位置);
	if (auto 事件 = singleton<Event_system>(召唤者)) 事件->注册当前事件召唤敌人(召唤物);
	return &召唤物;
}
}
