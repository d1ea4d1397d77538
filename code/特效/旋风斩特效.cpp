/*
 * Builds a ring of turned blades and a cloud of grains around a point moved by a fixed offset.
 * Both helpers share one Random and append to the block list. 摊平 and 对齐像素 change only blocks
 * already in the list, so they must follow both helpers.
 */
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr int 最少刀光 = 4;
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// A ring of blades that lights up once around the hero, and grains that fly outward.
class 旋风斩特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置{0, -18};
	double 颗粒大小倍率 = 1;
	double 半径 = 54;
	int 刀光块数量 = 22, 碎屑数量 = 34;
	double 持续时间 = 0.48;
	Color 刀光颜色{0.86f, 0.96f, 1, 0.9f}, 边缘颜色{0.33f, 0.55f, 0.7f, 0.75f}, 碎屑颜色{0.85f, 0.87f, 0.9f, 0.65f};

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override;
	void 围成一圈(Random& 乱数);
	void 卷起碎屑(Random& 乱数);

	FIELDS(旋风斩特效, 方块特效, 相对主角色起始位置, 颗粒大小倍率, 半径, 刀光块数量, 碎屑数量, 持续时间, 刀光颜色,
	       边缘颜色, 碎屑颜色)
};
DEFINE_FIELDS(旋风斩特效, field_range("刀光块数量", 0, 96), field_range("碎屑数量", 0, 96))

void 旋风斩特效::setup_skill_vfx(const SkillVfxData&, const SkillContext&) {
	set_position(position() + 相对主角色起始位置);
	set_rotation(0);
	置于人物之下();
	Random 乱数;
	围成一圈(乱数);
	卷起碎屑(乱数);
	摊平();
	对齐像素();
	// The grains fade last, at exactly 持续时间 (0.25 + 0.75 of it); the last blade is gone before
	// 0.95 of it.
	定时离场(持续时间 + 多留);
}

void 旋风斩特效::围成一圈(Random& 乱数) {
	// The field may be as low as 0, but the ring is never made of fewer than 最少刀光 blades.
	const int 数量 = std::max(刀光块数量, 最少刀光);
	for (int i = 0; i < 数量; i++) {
		const double 圈上 = double(i) / 数量, 角度 = 2 * std::numbers::pi * 圈上;
		const double 尺寸 = 乱数.real(3, 6) * 颗粒大小倍率;
		const Vec2 位置 = Vec2{半径, 0}.rotated(角度);
		// The quarter turn lays each blade along the ring. 圈上 delays growth and fading around it:
		// with 0.48 s, the blade halfway round starts to grow at 0.048 s and to fade at 0.252 s.
		方块列表.push_back({.起点 = 位置,
		                    .大小 = {尺寸 * 2.4, 尺寸},
		                    .颜色 = i % 3 == 0 ? 边缘颜色 : 刀光颜色,
		                    .角度 = 角度 + std::numbers::pi / 2,
		                    .起始比例 = 0.35,
		                    .缩放 = {圈上 * 持续时间 * 0.2, 持续时间 * 0.18},
		                    .淡出 = {持续时间 * (0.45 + 圈上 * 0.15), 持续时间 * 0.35}});
	}
}

void 旋风斩特效::卷起碎屑(Random& 乱数) {
	for (int i = 0; i < 碎屑数量; i++) {
		const Vec2 向外 = Vec2{1, 0}.rotated(乱数.real(0, 2 * std::numbers::pi));
		// Grains begin inside the ring, 24.3 to 48.6 px from the middle if 半径 is 54.
		const Vec2 起点 = 向外 * (乱数.real(0.45, 0.9) * 半径);
		const double 尺寸 = 乱数.real(1.5, 3.5) * 颗粒大小倍率;
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 向外 * 乱数.real(8, 24),
		                    .大小 = {尺寸, 尺寸},
		                    .颜色 = 碎屑颜色,
		                    .移动 = {0, 持续时间},
		                    .淡出 = {持续时间 * 0.25, 持续时间 * 0.75}});
	}
}
}
