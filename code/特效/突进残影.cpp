/*
 * Turns a dash into afterimages and dust, both placed relative to its start, and sets the time at
 * which the effect is freed. 留下痕迹() rejects a way that is too short before anything is shown;
 * 扬起粒子() then scatters random grains along the rest.
 */
#include "code/特效/突进残影.h"
#include "code/技能系统/runtime/skill_context.h"
#include "engine/system/random.h"

DEFINE_FIELDS(突进残影, field_range("残影数量", 1, 24), field_range("粒子数量", 0, 96))

static constexpr double 最短路程 = 1, 多留 = 0.08; // 最短路程 in px, 多留 in seconds

void 突进残影::留下痕迹(const std::optional<位移轨迹>& 轨迹, const SkillContext& context, const 样子& 样子) {
	const Vec2 起点 = 轨迹 ? 轨迹->start_position : context.cast_position;
	const Vec2 路程 = (轨迹 ? 轨迹->end_position : context.hit_position) - 起点;
	if (路程.length() <= 最短路程) return free_later();
	const Vec2 方向 = 轨迹 ? 轨迹->direction : context.direction;

	set_world_position(起点);
	set_rotation(0);
	置于人物之下();
	if (摄下(*context.caster))
		留下残影({.路程 = 路程,
		          .数量 = 残影数量,
		          .尾端颜色 = 样子.尾端颜色.with_alpha(float(尾端透明度)),
		          .前端颜色 = 样子.前端颜色.with_alpha(float(前端透明度)),
		          .消散时间 = 残影持续时间,
		          .尾端先消散 = 尾端消失间隔 * std::max(残影数量 - 1, 1),
		          .最终比例 = 样子.残影最终比例});
	// Dust appears even when 摄下() returns false. A zero direction is replaced by that of the way,
	// which is longer than 最短路程 here and so can be normalized.
	扬起粒子(路程, 方向 == Vec2{} ? 路程.normalized() : 方向, 样子);
	对齐像素();
	定时离场(残影持续时间 + 尾端消失间隔 * std::max(残影数量 - 1, 0) + 多留);
}

void 突进残影::扬起粒子(Vec2 路程, Vec2 方向, const 样子& 样子) {
	Random 乱数;
	const Vec2 侧面{-方向.y, 方向.x};
	for (int i = 0; i < 粒子数量; i++) {
		const double 前后 = 乱数.real(), 尺寸 = 乱数.real(粒子最小尺寸, 粒子最大尺寸);
		const Vec2 起点 = 路程 * 前后 + Vec2{0, -粒子高度} + 侧面 * 乱数.real(-粒子纵向散布, 粒子纵向散布) -
		                  方向 * 乱数.real(0, 粒子横向漂移);
		const Vec2 漂移 = 侧面 * 乱数.real(-5, 5) - 方向 * 乱数.real(4, 粒子横向漂移);
		const Color 颜色 = lerp(样子.尾端颜色, 样子.前端颜色, 乱数.real());
		// Grains that fade in turn wait at most 0.025 * 9 = 0.225 s with the defaults and are gone
		// at 0.605 s, before the effect is freed at 0.66 s.
		const 时段 消散{样子.粒子依次消失 ? 前后 * 尾端消失间隔 * 残影数量 : 0, 残影持续时间};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 漂移,
		                    .大小 = {尺寸, 尺寸},
		                    .颜色 = 颜色.with_alpha(float(乱数.real(0.25, 样子.粒子最高透明度))),
		                    .移动 = 消散,
		                    .淡出 = 消散});
	}
}
