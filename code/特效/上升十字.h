#pragma once
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

// A cross of light that rises from a healed fighter. Place, way, size and shade of each are random.
struct 上升十字 {
	Vec2 生成范围; // px to both sides of the effect's place, and px upwards
	double 上浮最小距离, 上浮最大距离, 横向飘移;
	double 最小比例, 最大比例, 增长;
	时段 过程; // when it moves and grows
	时段 显现, 淡出;

	方块 创建(Random& 随机) const;
};
