#pragma once
#include "engine/draw/canvas.h"
#include "engine/tree/canvas_node.h"

// Paints an effect's shapes in whole pixels, like the pictures around them. The effect's scale and rotation move the
// corners of a shape, but never stretch or tilt a pixel. Create the 像素画笔 in draw().
//
//     像素画笔 笔(canvas, *this, 0.3); // 0.3: flattened, as if it lay on the ground
//     笔.线(环->points, {.变换 = 环->local_transform(), .颜色 = 环->color, .宽度 = 6});
class 像素画笔 {
public:
	像素画笔(Canvas& canvas, const CanvasNode& 特效, double 压扁 = 1);

	// Paints a convex polygon, at least one pixel large.
	void 面(std::span<const Vec2> 点, const Transform& 变换, Color 颜色);

	struct 线条 {
		Transform 变换; // from the points to the effect's coordinates, in which 宽度 is measured
		Color 颜色;
		double 宽度;
		bool 收尖 = false; // thinner from the middle to both ends
	};
	// Paints a line through all points. The line is closed if the first and the last point are equal.
	void 线(std::span<const Vec2> 点, const 线条& 线条);

private:
	Canvas& _canvas;
	Transform _到像素; // from the effect's coordinates to pixels, counted from the effect's place
	Canvas::Inner _画面;
};
