#pragma once
#include "code/特效/方块特效.h"

class Material;
class View;
class 战斗者;

// One showing of the figure.
struct 残影 {
	Vec2 位置; // of his feet, from the effect's own place
	Color 颜色;
	时段 消散; // until then it stands there, meanwhile it fades and grows
	double 最终比例 = 1;
};

// A row of them along a way. Where it began, they fade first.
struct 残影排列 {
	Vec2 路程;
	int 数量 = 2; // never fewer than two, one at each end
	Color 尾端颜色, 前端颜色;
	double 消散时间 = 0;   // of each
	double 尾端先消散 = 0; // seconds before the front one
	double 最终比例 = 1;
};

// An effect that shows a whole figure beside its blocks, again and again, as one flat shape: dressed as he was at one
// moment, in that pose, with his weapon in his hand. Its scene builds on objects/特效/剪影.
//
//     if (摄下(人物)) 残影列表.push_back({.位置 = {20, 0}, .颜色 = 颜色, .消散 = {等待, 时长}, .最终比例 = 1.08});
class 剪影 : public 方块特效 {
public:
	std::vector<残影> 残影列表;
	Res<Material> 平涂; // paints his clothes in white

	// As he looks now, also for what has been shown before. Answers false where nothing can be seen of him.
	bool 摄下(const 战斗者& 人物);
	void 留下残影(const 残影排列& 排列);

	void draw(Canvas& canvas) override;
	FIELDS(剪影, 方块特效, 平涂)

private:
	Ref<View> _画面; // painted once
	Vec2 _左上;      // of the picture, from his feet
};
