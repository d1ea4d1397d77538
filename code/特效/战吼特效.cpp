#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"

namespace {
constexpr double 多留 = 0.2; // the effect is freed this many seconds after its last block has faded

// Rings of sound that spread from a shouting hero.
class 战吼特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置{0, -24};
	double 颗粒大小倍率 = 1;
	int 每圈颗粒数 = 28, 圈数 = 3;
	double 起始半径 = 24, 扩散距离 = 58; // px, of the first ring; the others begin a little farther out
	double 持续时间 = 0.55;
	Color 声波颜色{1, 0.82f, 0.28f, 0.78f}, 高光颜色{1, 0.96f, 0.72f, 0.9f};

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 发出一圈(double 开始, double 半径);

	FIELDS(战吼特效, 方块特效, 相对主角色起始位置, 颗粒大小倍率, 每圈颗粒数, 圈数, 起始半径, 扩散距离, 持续时间,
	       声波颜色, 高光颜色)
};
DEFINE_FIELDS(战吼特效, field_range("每圈颗粒数", 8, 64), field_range("圈数", 1, 5))

void 战吼特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	set_world_position(context.caster->world_position() + 相对主角色起始位置);
	set_rotation(0);
	for (int i = 0; i < 圈数; i++) 发出一圈(i * 持续时间 * 0.14, 起始半径 + i * 7);
	摊平();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 战吼特效::发出一圈(double 开始, double 半径) {
	for (int i = 0; i < 每圈颗粒数; i++) {
		const Vec2 向外 = Vec2{1, 0}.rotated(2 * std::numbers::pi * i / 每圈颗粒数);
		方块列表.push_back({.起点 = 向外 * 半径,
		                    .终点 = 向外 * (半径 + 扩散距离),
		                    .大小 = Vec2{3, 3} * 颗粒大小倍率,
		                    .颜色 = i % 6 == 0 ? 高光颜色 : 声波颜色,
		                    .移动 = {开始, 持续时间 * 0.72, Ease::QuadOut},
		                    .起始比例 = 0.4,
		                    .缩放 = {开始, 持续时间 * 0.18},
		                    .淡出 = {开始 + 持续时间 * 0.18, 持续时间 * 0.54}});
	}
}
}
