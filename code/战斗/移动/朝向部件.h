#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/math.h"

// Which way a fighter looks: his graphics are mirrored and his ray points there.
class 朝向部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// Graphics and ray as the scene has them.
	void 记住基础值();
	// A ray as long as this, in its own coordinates.
	void 设置射线长度(double 长度) { _射线基础目标.x = 长度; }

	double 符号() const { return _符号; }
	// The way of a speed or a direction; 0 has none. Seen once it is applied, but not on one who goes backwards.
	void 跟随(double 方向, bool 倒退 = false);
	void 应用();

	// Of the graphics, with a factor on top of the usual one.
	Vec2 图形缩放(Vec2 倍率 = {1, 1}) const {
		return {std::abs(_图形基础缩放.x) * _图形符号 * 倍率.x, _图形基础缩放.y * 倍率.y};
	}
	double 图形基础旋转() const { return _图形基础旋转; }

private:
	double _符号 = 1, _图形符号 = 1;
	Vec2 _图形基础缩放{1, 1}, _射线基础目标{24, 0};
	double _图形基础旋转 = 0;
};
