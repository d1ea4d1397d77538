#include "code/特效/技能特效.h"
#include "code/特效/持续特效.h"
#include "code/特效/核心特效.h"
#include "engine/draw/particles.h"

namespace {
constexpr double 一圈 = 2 * std::numbers::pi;
constexpr double 颗粒边长 = 4;    // px, at size 1
constexpr double 最小颗粒 = 0.55; // share of the largest grain's size
constexpr double 收拢时间 = 0.5, 收拢比例 = 0.02, 淡出时间 = 0.6, 离场时间 = 0.65;

// Points of light that circle around a fighter while his shield lasts. They leave trails when he moves.
class 不屈核心屏障特效 : public 持续特效, public 技能特效, public 核心特效 {
	Color 主颜色{1, 0.78f, 0.22f, 1}, 次颜色{0.84f, 0.92f, 1, 0.92f}; // a grain's colours at its birth and at its end
	double 环绕周期秒数 = 1.4, 环绕半径 = 46;
	int 光点数量 = 10, 每点粒子数 = 3;
	double 粒子寿命 = 0.5, 颗粒大小 = 3;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override;
	void 结束核心特效() override;
	Res<ParticleFlight> 飞行方式() const;

	Tween _环绕;

	FIELDS(不屈核心屏障特效, 持续特效, 主颜色, 次颜色, 环绕周期秒数, 环绕半径, 光点数量, 每点粒子数, 粒子寿命, 颗粒大小)
};
DEFINE_FIELDS(不屈核心屏障特效, field_range("环绕周期秒数", 0.6, 3), field_range("环绕半径", 30, 90),
              field_range("光点数量", 3, 16), field_range("每点粒子数", 1, 6), field_range("粒子寿命", 0.2, 1),
              field_range("颗粒大小", 1, 8))

void 不屈核心屏障特效::setup_skill_vfx(const SkillVfxData&, const SkillContext&) {
	auto& 容器 = make_child<Node2D>("环绕容器");
	const auto 飞行 = 飞行方式();
	for (int i = 0; i < 光点数量; i++) {
		const double 圈上 = double(i) / 光点数量, 角度 = 一圈 * 圈上;
		auto& 光点 = 容器.make_child<Particles>(Id("光点" + std::to_string(i)));
		光点.flight = 飞行;
		光点.amount = 每点粒子数;
		光点.life = 粒子寿命;
		光点.randomness = 0.75;
		光点.pre_run = 粒子寿命 * 圈上; // so that the points don't flicker together
		光点.set_position(Vec2{环绕半径, 0}.rotated(角度));
		光点.set_rotation(角度 + std::numbers::pi / 2);
	}
	_环绕 = tween(*this);
	_环绕.to(容器, "rotation", 一圈, 环绕周期秒数).from(0).loop();
	开始();
}

Res<ParticleFlight> 不屈核心屏障特效::飞行方式() const {
	auto 资源 = make_resource<ParticleFlight>();
	auto& 飞行 = 资源.edit();
	飞行.direction = {1, 0}; // along the ring
	飞行.spread = 14;
	飞行.speed = {26, 46};
	飞行.damping = {5, 13};
	飞行.spin = {-60, 60};
	飞行.size = Spread{最小颗粒 * 颗粒大小 * 颗粒边长, 颗粒大小 * 颗粒边长};
	飞行.size_over_life.points = {{0, 0.45}, {0.2, 1}, {0.65, 0.7}, {1, 0}};
	飞行.color_over_life.stops = {
	    {0, 主颜色.with_alpha(1)}, {0.5, lerp(主颜色, 次颜色, 0.4).with_alpha(0.85f)}, {1, 次颜色.with_alpha(0)}};
	return 资源;
}

void 不屈核心屏障特效::结束核心特效() {
	if (!停止()) return;
	_环绕.stop();
	tween(*this).ease(Ease::QuadIn).to("scale", scale() * 收拢比例, 收拢时间).to("tint.a", 0, 淡出时间);
	定时离场(离场时间);
}
}
