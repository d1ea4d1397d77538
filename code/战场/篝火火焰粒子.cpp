#include "code/战场/篝火火焰粒子.h"

DEFINE_FIELDS(篝火火焰粒子, field_range("燃烧速率", 0.2, 4), field_range("粒子数量", 8, 256),
              field_range("粒子寿命", 0.1, 3), field_range("喷发随机性", 0, 1), field_range("像素颗粒大小", 1, 12),
              field_range("火焰宽度", 2, 48), field_range("火焰高度", 8, 96), field_range("横向摇摆", 0, 48),
              field_range("湍流强度", 0, 16), field_range("预热秒数", 0, 4),
              field_property<&篝火火焰粒子::自动播放, &篝火火焰粒子::设置自动播放>("自动播放"))

void 篝火火焰粒子::enter() {
	应用粒子设置();
	set_emitting(_自动播放);
}

void 篝火火焰粒子::设置自动播放(bool 是否播放) {
	_自动播放 = 是否播放;
	if (in_tree()) set_emitting(是否播放);
}

std::optional<Rect> 篝火火焰粒子::drawn_area() const {
	return Rect{{-1.8 * 火焰宽度, -1.5 * 火焰高度}, {3.6 * 火焰宽度, 1.8 * 火焰高度}};
}

void 篝火火焰粒子::应用粒子设置() {
	amount = std::max(粒子数量, 1);
	speed = std::max(燃烧速率, 0.05);
	life = std::max(粒子寿命 / speed, 0.08);
	pre_run = std::clamp(预热秒数, 0.0, life);
	randomness = std::clamp(喷发随机性, 0.0, 1.0);
	in_world = false; // the flame moves along with its parent
	flight = 创建飞行方式();
}

Res<ParticleFlight> 篝火火焰粒子::创建飞行方式() const {
	auto 资源 = make_resource<ParticleFlight>();
	auto& 飞行 = 资源.edit();
	// 燃烧速率 isn't used here, since it already sets the `speed` of the emitter.
	const double 速度 = std::max(火焰高度 / std::max(粒子寿命, 0.1), 8.0);
	飞行.shape = EmissionShape::Box;
	飞行.box = {火焰宽度 * 0.5, 1.5};
	飞行.spread = 23;
	飞行.speed = {速度 * 0.68, 速度 * 1.28};
	飞行.gravity = {0, 火焰高度 * -0.28};
	飞行.along = {-6, 8};
	飞行.outward = 飞行.around = {-横向摇摆, 横向摇摆};
	飞行.damping = {4, 12};
	飞行.angle = {-22.5, 22.5};
	飞行.spin = {-90, 90};
	飞行.size = {像素颗粒大小 * 0.65, 像素颗粒大小 * 1.25};
	飞行.size_over_life = {{{0, 0.35}, {0.18, 1}, {0.58, 0.72}, {1, 0}}, true};
	Color 熄灭 = 火焰颜色_外焰;
	熄灭.a = 0;
	飞行.color_over_life = {{{0, 火焰颜色_内焰}, {0.38, 火焰颜色_中焰}, {0.72, 火焰颜色_外焰}, {1, 熄灭}}};
	飞行.turbulence = 湍流强度;
	飞行.turbulence_size = 7;
	飞行.turbulence_share = {0.12, 0.48};
	return 资源;
}
