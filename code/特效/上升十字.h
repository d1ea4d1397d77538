#pragma once
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

// A cross of light that rises from somebody who is healed. Each draws its own place, way, size and shade.
struct 上升十字 {
	Vec2 生成范围; // to both sides of the effect's place, upwards only a little
	double 上浮最小距离, 上浮最大距离, 横向飘移;
	double 最小比例, 最大比例, 增长;
	时段 过程; // of moving and growing
	时段 显现, 淡出;

	方块 创建(Random& 随机) const;
};
