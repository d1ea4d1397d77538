#pragma once
#include "code/特效/方块特效.h"

class Material;
class View;
class 战斗者;

// One afterimage of the figure.
struct 残影 {
	Vec2 位置; // the feet, in the effect's coordinates
	Color 颜色;
	时段 消散; // the time in which the afterimage fades and grows; until then it is unchanged
	double 最终比例 = 1;
};

// A row of afterimages along a way. Those at its beginning fade first.
struct 残影排列 {
	Vec2 路程;
	int 数量 = 2; // never fewer than two, one at each end
	Color 尾端颜色, 前端颜色;
	double 消散时间 = 0;   // seconds that each takes to fade
	double 尾端先消散 = 0; // the first one fades this many seconds before the last
	double 最终比例 = 1;
};

// An effect that shows blocks and also afterimages of a fighter: flat shapes that show his clothes, pose and weapon at
// one moment. Its scene is based on objects/特效/剪影.
//
//     if (摄下(人物)) 残影列表.push_back({.位置 = {20, 0}, .颜色 = 颜色, .消散 = {等待, 时长}, .最终比例 = 1.08});
class 剪影 : public 方块特效 {
public:
	std::vector<残影> 残影列表;
	Res<Material> 平涂; // paints the figure white, to be coloured

	// Copies the fighter's current look. All afterimages show the latest copy, even those added earlier. False if no
	// part of the fighter is visible.
	bool 摄下(const 战斗者& 人物);
	void 留下残影(const 残影排列& 排列);

	void draw(Canvas& canvas) override;
	FIELDS(剪影, 方块特效, 平涂)

private:
	Ref<View> _画面; // the figure's picture, painted once
	Vec2 _左上;      // the picture's upper left corner, seen from the feet
};
