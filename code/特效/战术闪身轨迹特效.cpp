/*
 * Shows a dodge as a line that grows thinner, a row of afterimages and dust at the far end. Setup
 * works out the way from the cast, puts the node at its start and stores way and colour. The dust
 * and draw() read both, so they must be set first.
 */
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/剪影.h"
#include "code/特效/技能特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 最短路程 = 0.1, 多留 = 0.06, 尾端先消散 = 0.04; // 最短路程 in px, the others in seconds
constexpr float 尾端透明度 = 0.12f;

// The way of a dodge: a trail on the ground, afterimages of the hero, and dust where he arrives.
class 战术闪身轨迹特效 : public 剪影, public 技能特效 {
	int 残影数量 = 7; // never fewer than two, one at each end
	double 持续时间 = 0.34;
	double 轨迹粗细 = 6, 颗粒大小倍率 = 1;
	int 尘屑数量 = 12;
	Color 后撤颜色{0.55f, 0.78f, 0.95f, 0.62f}, 反击颜色{0.85f, 0.96f, 1, 0.72f};

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 扬起尘屑();
	void draw(Canvas& canvas) override;

	Vec2 _路程;
	Color _颜色;

	FIELDS(战术闪身轨迹特效, 剪影, 残影数量, 持续时间, 轨迹粗细, 颗粒大小倍率, 尘屑数量, 后撤颜色, 反击颜色)
};
DEFINE_FIELDS(战术闪身轨迹特效, field_range("残影数量", 1, 16), field_range("尘屑数量", 0, 32))

void 战术闪身轨迹特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	// Without dodge data the way runs from the cast position to the hit position, in the colour of
	// the backstep.
	auto& 轨迹 = context.effect_data.tactical_dodge;
	const Vec2 起点 = 轨迹 ? 轨迹->start_position : context.cast_position;
	_路程 = (轨迹 ? 轨迹->end_position : context.hit_position) - 起点;
	if (_路程.length() <= 最短路程) return free_later();
	_颜色 = !轨迹 || 轨迹->phase == "backstep" ? 后撤颜色 : 反击颜色;

	// _路程 is a difference between places in the world but is drawn in local coordinates, so the
	// node must stand at the start, unrotated.
	set_world_position(起点);
	set_rotation(0);
	置于人物之下();
	if (摄下(*context.caster))
		留下残影({.路程 = _路程,
		          .数量 = 残影数量,
		          .尾端颜色 = _颜色.with_alpha(尾端透明度),
		          .前端颜色 = _颜色,
		          .消散时间 = 持续时间,
		          .尾端先消散 = 尾端先消散});
	扬起尘屑();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 战术闪身轨迹特效::扬起尘屑() {
	Random 乱数;
	for (int i = 0; i < 尘屑数量; i++) {
		// The local origin is the start of the dodge; adding _路程 puts the dust where he arrives.
		const Vec2 起点 = _路程 + Vec2{乱数.real(-8, 8), 乱数.real(-3, 3)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + Vec2{乱数.real(-12, 12), 乱数.real(-14, -4)},
		                    .大小 = Vec2{3, 3} * 乱数.real(0.6, 1.4) * 颗粒大小倍率,
		                    .颜色 = _颜色.with_alpha(float(乱数.real(0.22, 0.62))),
		                    .移动 = {0, 持续时间},
		                    .淡出 = {0, 持续时间}});
	}
}

void 战术闪身轨迹特效::draw(Canvas& canvas) {
	// QuadIn thins the line slowly at first: after half the time 收细 is 0.25, so a width of 6 is
	// still 4.5.
	const double 收细 = 时段{0, 持续时间, Ease::QuadIn}.进度(年龄());
	canvas.line({}, _路程, 轨迹粗细 * (1 - 收细), _颜色);
	剪影::draw(canvas);
}
}
