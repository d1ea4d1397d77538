#pragma once
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "engine/core/resource.h"

class PackedScene;
class StatusData;

// Building blocks for the special attacks of several kinds of enemies: choosing a target, leaps, strikes and summoned
// allies. The kinds combine them and decide when to use them. Sizes are px in the world.
namespace 敌人招式 {

// --- Choosing a target
// The hurt box of the nearest living hero, or null.
HurtBox* 最近受击框(const Node2D& 自己);
// The hero with the smallest distance along x, among those for whom `符合` is true.
template <class 条件> 战斗者* 路上最近英雄(const Node2D& 自己, 条件 符合) {
	return 在场英雄<战斗者>(*自己.tree()).最近([&](战斗者& 英雄) {
		return 符合(英雄) ? std::abs(英雄.world_position().x - 自己.world_position().x) : 在场条件::无穷;
	});
}

// The world position of a point on the body, such as the mouth. A positive x of the offset is ahead.
Vec2 身上位置(const Node2D& 自己, Vec2 偏移, double 朝向);

// --- Leaps, for 开始跳击 of the move node
struct 跃起 {
	double 方向 = 1, 水平速度 = 0, 弹起速度 = 0; // px/s
};
double 弹起速度(double 高度);
// A leap that lands on `落点`. Its highest point is `最高点` px above the start or the landing place, whichever is
// higher.
跃起 跃向(Vec2 起点, Vec2 落点, double 最高点, double 最大水平速度);

// --- Strikes
struct 特殊一击 {
	double 伤害 = 0, 击退值 = 0, 方向 = 1;
	bool 强制击退 = false; // pushes the target even if the hit did no damage
};
Record 攻击数据(战斗者& 攻击者, const 特殊一击& 一击);
// Adds a status if the hit did damage and didn't kill. With a time of −1 the status lasts as long as its data say.
void 命中后添加状态(HurtBox& 受击区域, const HitResult& 结果, const Res<StatusData>& 状态, double 持续时间, Node& 来源);

// --- Allies
// Where the enemies of events enter the battle; empty outside of a run.
std::optional<Vec2> 入场位置(const Node& 召唤者, Vec2 偏移 = {});
// 召唤 puts an ally into the summoner's world. The fight can't end before this ally is dead. Null if `场景` is null.
struct 召唤方式 {
	Vec2 缩放{3, 3};
	// True: killing the ally gives rewards and counts as a defeated enemy.
	bool 提供击杀收益 = false;
};
Node2D* 召唤(const Node2D& 召唤者, const Res<PackedScene>& 场景, Vec2 位置, const 召唤方式& 方式 = {});
}
