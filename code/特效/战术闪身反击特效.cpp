#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// The blow that ends a dodge, shown on the enemy: two crossed lights of the blade, and sparks that fly in the direction
// of the blow.
class 战术闪身反击特效 : public 方块特效, public 技能特效 {
	Res<Picture> 主刀光, 次刀光; // drawn for a blow to the right; white, to be coloured
	Color 主颜色{0.78f, 0.94f, 1, 0.95f}, 残影颜色{0.48f, 0.72f, 0.95f, 0.72f};
	double 颗粒大小倍率 = 1;
	int 火花数量 = 14;
	double 持续时间 = 0.28;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 亮起刀光(const Res<Picture>& 刀光, Color 颜色, double 起始比例);
	void 迸出火花(Color 颜色);

	FIELDS(战术闪身反击特效, 方块特效, 主刀光, 次刀光, 主颜色, 残影颜色, 颗粒大小倍率, 火花数量, 持续时间)
};
DEFINE_FIELDS(战术闪身反击特效, field_range("火花数量", 0, 32))

void 战术闪身反击特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	const Color 颜色 = context.effect_data.second_strike ? 残影颜色 : 主颜色;
	面向(context.direction.x < 0 ? -1 : 1);
	亮起刀光(次刀光, 残影颜色.with_alpha(0.45f), 0.25);
	亮起刀光(主刀光, 颜色, 0.35);
	迸出火花(颜色);
	摊平();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 战术闪身反击特效::亮起刀光(const Res<Picture>& 刀光, Color 颜色, double 起始比例) {
	放图片(刀光, {.颜色 = 颜色,
	              .起始比例 = 起始比例,
	              .最终比例 = 1.15,
	              .缩放 = {0, 持续时间, Ease::BackOut},
	              .淡出 = {持续时间 * 0.25, 持续时间}});
}

void 战术闪身反击特效::迸出火花(Color 颜色) {
	Random 乱数;
	for (int i = 0; i < 火花数量; i++) {
		const Vec2 起点{乱数.real(-8, 8), 乱数.real(-8, 8)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + Vec2{乱数.real(18, 54), 乱数.real(-30, 24)},
		                    .大小 = Vec2{3, 3} * 颗粒大小倍率,
		                    .颜色 = 颜色.with_alpha(float(乱数.real(0.4, 0.95))),
		                    .移动 = {0, 持续时间},
		                    .淡出 = {0, 持续时间}});
	}
}
}
