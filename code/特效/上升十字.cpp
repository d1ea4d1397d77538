#include "code/特效/上升十字.h"

namespace {
constexpr Vec2 臂长与臂宽{9, 3};
constexpr double 上方份额 = 0.25, 最大倾斜 = 8 * std::numbers::pi / 180;
constexpr float 不透明度 = 0.92f;
constexpr Color 浅色{1, 1, 0.92f, 不透明度}, 深色{1, 0.9f, 0.5f, 不透明度};
}

方块 上升十字::创建(Random& 随机) const {
	const Vec2 起点{随机.real(-生成范围.x, 生成范围.x), 随机.real(-上方份额 * 生成范围.y, 生成范围.y)};
	const double 比例 = 随机.real(最小比例, 最大比例);
	return {
	    .起点 = 起点,
	    .终点 = 起点 + Vec2{随机.real(-横向飘移, 横向飘移), -随机.real(上浮最小距离, 上浮最大距离)},
	    .大小 = 臂长与臂宽,
	    .颜色 = lerp(浅色, 深色, 随机.real()),
	    .角度 = 随机.real(-最大倾斜, 最大倾斜),
	    .形状 = 方块形状::十字,
	    .移动 = 过程,
	    .起始比例 = 比例,
	    .最终比例 = 比例 * 增长,
	    .缩放 = 过程,
	    .显现 = 显现,
	    .淡出 = 淡出,
	};
}
