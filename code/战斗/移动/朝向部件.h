#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/math.h"

// Turns a fighter to the left or right: flips his graphics and lets his ray point that way.
class 朝向部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// Remembers the graphics' scale and rotation and the ray's target as the scene has set them.
	void 记住基础值();
	// The length of the ray, in its own coordinates.
	void 设置射线长度(double 长度) { _射线基础目标.x = 长度; }

	double 符号() const { return _符号; }
	// Turns the fighter to the sign of `方向`; 0 changes nothing. The change becomes visible with the next 应用(). With
	// `倒退` the graphics don't turn.
	void 跟随(double 方向, bool 倒退 = false);
	void 应用();

	// The graphics' scale for the present direction, multiplied by `倍率`.
	Vec2 图形缩放(Vec2 倍率 = {1, 1}) const {
		return {std::abs(_图形基础缩放.x) * _图形符号 * 倍率.x, _图形基础缩放.y * 倍率.y};
	}
	double 图形基础旋转() const { return _图形基础旋转; }

private:
	double _符号 = 1, _图形符号 = 1;
	Vec2 _图形基础缩放{1, 1}, _射线基础目标{24, 0};
	double _图形基础旋转 = 0;
};
