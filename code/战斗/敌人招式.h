#pragma once
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "engine/core/resource.h"

class PackedScene;
class StatusData;

// What the tricks of several kinds of enemies have in common: whom they are meant for, how somebody leaps, what a
// strike carries and how allies are called. The kinds put them together and say when they come. Sizes are those in the
// world.
namespace 敌人招式 {

// --- For whom
// The hero whose hit point is nearest; null where nobody lives who can be hit.
HurtBox* 最近受击框(const Node2D& 自己);
// The nearest along the road, of those for whom a condition holds.
template <class 条件> 战斗者* 路上最近英雄(const Node2D& 自己, 条件 符合) {
	return 在场英雄<战斗者>(*自己.tree()).最近([&](战斗者& 英雄) {
		return 符合(英雄) ? std::abs(英雄.world_position().x - 自己.world_position().x) : 在场条件::无穷;
	});
}

// A place on his body, such as his mouth; to the right it lies ahead of him.
Vec2 身上位置(const Node2D& 自己, Vec2 偏移, double 朝向);

// --- Leaps, for 开始跳击 of the move node
struct 跃起 {
	double 方向 = 1, 水平速度 = 0, 弹起速度 = 0; // px/s
};
double 弹起速度(double 高度);
// Comes down on a place. The top lies so high above the higher one of the two ends.
跃起 跃向(Vec2 起点, Vec2 落点, double 最高点, double 最大水平速度);

// --- Strikes
struct 特殊一击 {
	double 伤害 = 0, 击退值 = 0, 方向 = 1;
	bool 强制击退 = false; // also who wasn't hurt is pushed
};
Record 攻击数据(战斗者& 攻击者, const 特殊一击& 一击);
// A status for somebody whom a hit has really hurt and not killed. A time of −1 is the status's own.
void 命中后添加状态(HurtBox& 受击区域, const HitResult& 结果, const Res<StatusData>& 状态, double 持续时间, Node& 来源);

// --- Allies
// Where the run lets enemies come from; nothing where there is no run.
std::optional<Vec2> 入场位置(const Node& 召唤者, Vec2 偏移 = {});
// Beside who calls it. The fight isn't over before it is dead. Null without a scene.
struct 召唤方式 {
	Vec2 缩放{3, 3};
	bool 提供击杀收益 = false; // and counts as a defeated enemy
};
Node2D* 召唤(const Node2D& 召唤者, const Res<PackedScene>& 场景, Vec2 位置, const 召唤方式& 方式 = {});
}
