#include "code/掉落/吸附.h"
#include "engine/physics/moving_body.h"

static constexpr double 侧向消退 = 12; // 1/s; how fast sideways speed fades

bool 吸向(MovingBody& 身体, const Node2D& 目标, const 吸附力& 力, double delta) {
	auto 到达 = [&] { return 身体.world_position().distance_to(目标.world_position()) <= 力.收集距离; };
	Vec2& 速度 = 身体.velocity;
	if (!到达()) {
		Vec2 方向 = (目标.world_position() - 身体.world_position()).normalized();
		// Sideways speed fades away, so that the body doesn't circle around the hero.
		速度 = lerp(速度, 方向 * 速度.dot(方向), 侧向消退 * delta) + 方向 * (力.加速度 * delta);
		double 快慢 = 速度.length();
		if (力.最大速度 > 0 && 快慢 > 力.最大速度) 速度 *= 力.最大速度 / 快慢;
		身体.slide();
		if (!到达()) return false;
	}
	速度 = {};
	return true;
}
