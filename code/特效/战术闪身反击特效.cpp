#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
// The cut that ends a dodge, on whom it strikes: a blade's light with a second one behind it, and sparks that fly on
// the way the blow goes.
class 战术闪身反击特效 : public 方块特效, public 技能特效 {
	Res<Picture> 主刀光, 次刀光; // in tones of white
	Color 主颜色{0.78f, 0.94f, 1, 0.95f}, 残影颜色{0.48f, 0.72f, 0.95f, 0.72f};
	double 颗粒大小倍率 = 1, 持续时间 = 0.28;
	int 火花数量 = 14;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override {
		if (context.direction.x < 0) set_scale(scale() * Vec2{-1, 1});
		const Color 颜色 = context.effect_data.second_strike ? 残影颜色 : 主颜色;
		放刀光(次刀光, 残影颜色.with_alpha(0.45f), 0.25);
		放刀光(主刀光, 颜色, 0.35);
		Random 随机;
		for (int i = 0; i < 火花数量; i++) 放火花(颜色, 随机);
		定时离场(持续时间 + 0.08);
	}
	void 放刀光(const Res<Picture>& 刀光, Color 颜色, double 起始比例) {
		if (!刀光) return;
		方块列表.push_back({.大小 = {1, 1},
		                    .颜色 = 颜色,
		                    .图片 = 刀光,
		                    .起始比例 = 起始比例,
		                    .最终比例 = 1.15,
		                    .缩放 = {0, 持续时间, Ease::BackOut},
		                    .淡出 = {持续时间 * 0.25, 持续时间}});
	}
	void 放火花(Color 颜色, Random& 随机) {
		const Vec2 起点{随机.real(-8, 8), 随机.real(-8, 8)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + Vec2{随机.real(18, 54), 随机.real(-30, 24)},
		                    .大小 = Vec2{3, 3} * 颗粒大小倍率,
		                    .颜色 = 颜色.with_alpha(float(随机.real(0.4, 0.95))),
		                    .移动 = {0, 持续时间},
		                    .淡出 = {0, 持续时间}});
	}

	FIELDS(战术闪身反击特效, 方块特效, 主刀光, 次刀光, 主颜色, 残影颜色, 颗粒大小倍率, 持续时间, 火花数量)
};

DEFINE_FIELDS(战术闪身反击特效, field_range("持续时间", 0.05, 5), field_range("火花数量", 0, 32))
}
