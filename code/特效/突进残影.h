#pragma once
#include "code/特效/剪影.h"
#include "code/特效/技能特效.h"

struct 位移轨迹;

// Base of effects that show a dash: afterimages that are fainter towards its start, and dust. Each dashing skill or
// core has a derived effect, which reads the way of the dash from the context and sets the colours.
class 突进残影 : public 剪影, public 技能特效 {
public:
	int 残影数量 = 9; // never fewer than two, one at each end
	double 残影持续时间 = 0.38;
	// The afterimages fade one after another, beginning at the start of the dash. This is the time between two of them,
	// in seconds.
	double 尾端消失间隔 = 0.025;
	double 尾端透明度 = 0.12, 前端透明度 = 0.58;
	int 粒子数量 = 34;
	double 粒子高度 = 0; // px above the hero's way
	double 粒子纵向散布 = 14, 粒子横向漂移 = 18;
	double 粒子最小尺寸 = 2, 粒子最大尺寸 = 4;

	FIELDS(突进残影, 剪影, 残影数量, 残影持续时间, 尾端消失间隔, 尾端透明度, 前端透明度, 粒子数量, 粒子高度,
	       粒子纵向散布, 粒子横向漂移, 粒子最小尺寸, 粒子最大尺寸)

protected:
	struct 样子 {
		Color 尾端颜色, 前端颜色;
		double 残影最终比例 = 1, 粒子最高透明度 = 1;
		bool 粒子依次消失 = false; // true: grains fade in turn, like the afterimages; false: all together
	};
	// Shows the dash along 轨迹, or from cast_position to hit_position if there is none. Frees the effect if the way is
	// too short.
	void 留下痕迹(const std::optional<位移轨迹>& 轨迹, const SkillContext& context, const 样子& 样子);

private:
	void 扬起粒子(Vec2 路程, Vec2 方向, const 样子& 样子);
};
