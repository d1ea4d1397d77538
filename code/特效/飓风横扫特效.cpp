#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/draw/shapes.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.1;      // the effect is freed this many seconds after its last block has faded
constexpr double 淡出比例 = 0.24; // how long each block of a wind band fades, as a share of 尾端收回时间

// Wind that blows towards the hero: three bands, drawn in the scene from the hero outward; streaks along the ways of
// pulled enemies; and dust.
class 飓风横扫特效 : public 方块特效, public 技能特效 {
	Color 主风颜色{0.63f, 0.82f, 0.86f, 0.9f}, 次风颜色{0.86f, 0.92f, 0.82f, 0.62f};
	double 持续时间 = 0.48; // seconds that streaks and dust last
	int 尘屑数量 = 26;
	static constexpr Vec2 尘屑大小{6, 3};
	double 尾端延展时间 = 0.15, 完整风带停留时间 = 0.1, 尾端收回时间 = 0.23;
	double 风带交错延迟 = 0.018;
	double 牵引线高度 = 0, 牵引线宽度 = 2; // px; the height is above the pulled enemy's feet

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 吹出风带(Id 名称, Color 颜色, double 延迟);
	void 画牵引线(const 牵引轨迹& 轨迹);
	void 扬起尘屑();

	FIELDS(飓风横扫特效, 方块特效, 主风颜色, 次风颜色, 持续时间, 尘屑数量, 尾端延展时间, 完整风带停留时间, 尾端收回时间,
	       风带交错延迟, 牵引线高度, 牵引线宽度)
};
DEFINE_FIELDS(飓风横扫特效, field_range("持续时间", 0.05, 1.5), field_range("尘屑数量", 0, 96))

// Calls `每个` for places along a line, 间隔 apart, with the share of the length covered so far.
template <class Call> void 沿途(std::span<const Vec2> 点, double 间隔, Call 每个) {
	double 全长 = 0, 走过 = 0, 下一个 = 0;
	for (std::size_t i = 1; i < 点.size(); i++) 全长 += 点[i - 1].distance_to(点[i]);
	for (std::size_t i = 1; i < 点.size(); i++) {
		const double 段长 = 点[i - 1].distance_to(点[i]);
		for (; 下一个 <= 走过 + 段长 && 段长 > 0; 下一个 += 间隔)
			每个(lerp(点[i - 1], 点[i], (下一个 - 走过) / 段长), 下一个 / 全长);
		走过 += 段长;
	}
}

void 飓风横扫特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	面向(context.direction.x < 0 ? -1 : 1);
	吹出风带("风带一", 主风颜色, 0);
	吹出风带("风带二", 次风颜色, 风带交错延迟);
	吹出风带("风带三", 主风颜色.with_alpha(0.48f), 2 * 风带交错延迟);
	for (auto& 轨迹 : context.effect_data.wind_pull) 画牵引线(轨迹);
	扬起尘屑();
	对齐像素();
	定时离场(std::max(持续时间, 尾端延展时间 + 完整风带停留时间 + 尾端收回时间 + 2 * 风带交错延迟) + 多留);
}

// The band appears from its far end, and disappears in the same order.
void 飓风横扫特效::吹出风带(Id 名称, Color 颜色, double 延迟) {
	auto 线 = child<Line>(名称);
	if (!线) return;
	线->set_visible(false);
	const double 宽 = 线->width;
	const double 收回 = 延迟 + 尾端延展时间 + 完整风带停留时间, 淡出 = 尾端收回时间 * 淡出比例;
	沿途(线->points, 宽, [&](Vec2 位置, double 远近) {
		const double 粗细 = 宽 * (0.4 + 0.6 * std::sin(std::numbers::pi * 远近));
		方块列表.push_back({.起点 = 位置,
		                    .大小 = {宽, 粗细},
		                    .颜色 = 颜色,
		                    .显现 = {延迟 + 尾端延展时间 * (1 - std::sqrt(远近))},
		                    .淡出 = {收回 + 尾端收回时间 * std::sqrt(1 - 远近) - 淡出, 淡出}});
	});
}

void 飓风横扫特效::画牵引线(const 牵引轨迹& 轨迹) {
	const Vec2 抬高{0, -牵引线高度};
	const Vec2 点[]{to_local(轨迹.start_position + 抬高), to_local(轨迹.visual_peak_position + 抬高),
	                to_local(轨迹.end_position + 抬高)};
	沿途(点, 牵引线宽度, [&](Vec2 位置, double) {
		方块列表.push_back({.起点 = 位置,
		                    .大小 = {牵引线宽度, 牵引线宽度},
		                    .颜色 = 次风颜色,
		                    .最终比例 = 0,
		                    .缩放 = {0, 持续时间},
		                    .淡出 = {0, 持续时间}});
	});
}

void 飓风横扫特效::扬起尘屑() {
	Random 乱数;
	for (int i = 0; i < 尘屑数量; i++) {
		const Vec2 起点{乱数.real(30, 300), 乱数.real(-48, 34)};
		const Color 颜色 = i % 3 == 0 ? 次风颜色 : 主风颜色;
		方块列表.push_back({.起点 = 起点,
		                    .终点 = {乱数.real(4, 28), 起点.y + 乱数.real(-8, 8)},
		                    .大小 = 尘屑大小 * Vec2{乱数.real(0.6, 1.5), 乱数.real(0.5, 1)},
		                    .颜色 = 颜色.with_alpha(颜色.a * float(乱数.real(0.3, 0.8))),
		                    .移动 = {0, 持续时间, Ease::QuadIn},
		                    .淡出 = {持续时间 * 0.4, 持续时间}});
	}
}
}
