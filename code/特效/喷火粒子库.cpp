/*
 * Turns the shape of a breath of fire into flight data, one set for each piece, and keeps the
 * result by shape so that it is computed only on the first request.
 */
#include "code/特效/喷火粒子库.h"
#include "engine/draw/particles.h"

DEFINE_FIELDS(喷火粒子库)

喷火粒子库::~喷火粒子库() = default;

// Smoothstep, held at 0 before 从 and at 1 after 到. Halfway, k = 0.5 gives 0.25 * 2 = 0.5.
static double 平滑(double 从, double 到, double 值) {
	const double k = std::clamp((值 - 从) / (到 - 从), 0.0, 1.0);
	return k * k * (3 - 2 * k);
}

double 喷火形态::半高倍率(double 位置) const {
	return 位置 <= 峰值位置 ? lerp(喷口半高倍率, 1.0, 平滑(0, 峰值位置, 位置))
	                        : lerp(1.0, 末端半高倍率, 平滑(峰值位置, 1, 位置));
}

Res<ParticleFlight> 喷火形态::创建飞行方式(int 第几段) const {
	constexpr double 最短段长 = 4, 重叠 = 0.45;
	auto 资源 = make_resource<ParticleFlight>();
	auto& 飞行 = 资源.edit();
	飞行.shape = EmissionShape::Box;
	// The minimum keeps short pieces from shrinking to nothing: 长度 12 in 6 pieces gives 4 * 0.45 =
	// 1.8, not 0.9.
	飞行.box = {std::max(长度 / 分段数, 最短段长) * 重叠, 半高 * 半高倍率(位置(第几段))};
	飞行.direction = {1, 0};
	飞行.spread = 13;
	飞行.speed = {18, 64};
	飞行.gravity = {0, -8};
	飞行.along = {-8, 20};
	飞行.damping = {3, 14};
	飞行.size = {颗粒大小 * 0.72, 颗粒大小 * 1.45};
	飞行.size_over_life.points = {{0, 0.35}, {0.18, 1}, {0.65, 0.82}, {1, 0}};
	飞行.color_over_life.stops = {{0, 内焰颜色}, {0.38, 中焰颜色}, {0.72, 外焰颜色}, {1, 外焰颜色.with_alpha(0)}};
	return 资源;
}

喷火粒子库::各段 喷火粒子库::创建飞行方式(const 喷火形态& 形态) {
	各段 飞行方式;
	for (int i = 0; i < 形态.分段数; i++) 飞行方式.push_back(形态.创建飞行方式(i));
	return 飞行方式;
}

const 喷火粒子库::各段& 喷火粒子库::获取飞行方式(const 喷火形态& 形态) {
	for (auto& [已有, 飞行方式] : _已有)
		if (已有 == 形态) return 飞行方式;
	// The reference points into _已有, so a later call that adds another shape can invalidate it.
	return _已有.emplace_back(形态, 创建飞行方式(形态)).second;
}
