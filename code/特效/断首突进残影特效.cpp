#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/剪影.h"
#include "code/特效/技能特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 最短路程 = 1, 多留 = 0.08; // px; seconds

// Afterimages along the way of a dash, the fainter the farther back, and dust that stays behind.
class 断首突进残影特效 : public 剪影, public 技能特效 {
	int 残影数量 = 9; // never fewer than two, one at each end
	double 残影持续时间 = 0.38;
	double 尾端消失间隔 = 0.025; // between two of them, from the start of the way
	double 尾端透明度 = 0.12, 前端透明度 = 0.58;
	Color 残影颜色;
	int 粒子数量 = 34;
	double 粒子高度 = 0; // of their way above the hero's
	double 粒子纵向散布 = 14, 粒子横向漂移 = 18;
	double 粒子最小尺寸 = 2, 粒子最大尺寸 = 4;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 留下残影(Vec2 路程);
	void 扬起粒子(Vec2 路程, Vec2 方向);

	FIELDS(断首突进残影特效, 剪影, 残影数量, 残影持续时间, 尾端消失间隔, 尾端透明度, 前端透明度, 残影颜色, 粒子数量,
	       粒子高度, 粒子纵向散布, 粒子横向漂移, 粒子最小尺寸, 粒子最大尺寸)
};
DEFINE_FIELDS(断首突进残影特效, field_range("残影数量", 1, 24), field_range("粒子数量", 0, 96))

void 断首突进残影特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	auto& 轨迹 = context.effect_data.rush_to_target;
	const Vec2 起点 = 轨迹 ? 轨迹->start_position : context.cast_position;
	const Vec2 路程 = (轨迹 ? 轨迹->end_position : context.hit_position) - 起点;
	if (路程.length() <= 最短路程) return free_later();
	const Vec2 方向 = 轨迹 ? 轨迹->direction : context.direction;

	set_world_position(起点);
	set_rotation(0);
	置于人物之下();
	if (摄下(*context.caster)) 留下残影(路程);
	扬起粒子(路程, 方向 == Vec2{} ? 路程.normalized() : 方向);
	对齐像素();
	定时离场(残影持续时间 + 尾端消失间隔 * std::max(残影数量 - 1, 0) + 多留);
}

void 断首突进残影特效::留下残影(Vec2 路程) {
	const int 数量 = std::max(残影数量, 2);
	for (int i = 0; i < 数量; i++) {
		const double 前后 = double(i) / (数量 - 1);
		残影列表.push_back({.位置 = 路程 * 前后,
		                    .颜色 = 残影颜色.with_alpha(float(lerp(尾端透明度, 前端透明度, 前后))),
		                    .消散 = {尾端消失间隔 * i, 残影持续时间},
		                    .最终比例 = 1.08});
	}
}

void 断首突进残影特效::扬起粒子(Vec2 路程, Vec2 方向) {
	Random 乱数;
	const Vec2 侧面{-方向.y, 方向.x};
	for (int i = 0; i < 粒子数量; i++) {
		const double 前后 = 乱数.real(), 尺寸 = 乱数.real(粒子最小尺寸, 粒子最大尺寸);
		const Vec2 起点 = 路程 * 前后 + Vec2{0, -粒子高度} + 侧面 * 乱数.real(-粒子纵向散布, 粒子纵向散布) -
		                  方向 * 乱数.real(0, 粒子横向漂移);
		const Vec2 漂移 = 侧面 * 乱数.real(-5, 5) - 方向 * 乱数.real(4, 粒子横向漂移);
		const 时段 消散{前后 * 尾端消失间隔 * 残影数量, 残影持续时间};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 漂移,
		                    .大小 = {尺寸, 尺寸},
		                    .颜色 = 残影颜色.with_alpha(float(乱数.real(0.25, 0.75))),
		                    .移动 = 消散,
		                    .淡出 = 消散});
	}
}
}
