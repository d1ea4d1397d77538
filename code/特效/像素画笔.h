#pragma once
#include "engine/draw/canvas.h"
#include "engine/tree/canvas_node.h"

// Paints an effect's shapes in whole pixels, like the pictures around them: its scale and its turns move their corners,
// but never stretch or tilt a pixel. To be made in draw().
//
//     像素画笔 笔(canvas, *this, 0.3); // as if it lay on the ground
//     笔.线(环->points, {.变换 = 环->local_transform(), .颜色 = 环->color, .宽度 = 6});
class 像素画笔 {
public:
	像素画笔(Canvas& canvas, const CanvasNode& 特效, double 压扁 = 1);

	// What lies between corners without a dent; never less than a pixel.
	void 面(std::span<const Vec2> 点, const Transform& 变换, Color 颜色);

	struct 线条 {
		Transform 变换; // to the effect's coordinates, in which it is so wide
		Color 颜色;
		double 宽度;
		bool 收尖 = false; // from its middle to both ends
	};
	// It is closed if it ends where it begins.
	void 线(std::span<const Vec2> 点, const 线条& 线条);

private:
	Canvas& _canvas;
	Transform _到像素; // from the effect's coordinates, counted from its place
	Canvas::Inner _画面;
};
