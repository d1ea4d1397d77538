#pragma once
#include "engine/draw/canvas.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"

// A span of time in an effect, in seconds since the effect has begun.
struct 时段 {
	double 开始 = 0, 时长 = 0;
	Ease 缓动 = Ease::Linear;

	// Progress from 0 (not begun) to 1 (finished).
	double 进度(double 年龄) const;
	// Value of 开始 for something that never happens.
	static constexpr double 从不 = std::numeric_limits<double>::infinity();
};

enum class 方块形状 : std::uint8_t { 方, 十字 };

// A flat block of one colour that can move, grow, appear and fade. Its state depends only on the effect's age.
struct 方块 {
	Vec2 起点, 终点; // place of its middle; 终点 is only needed if it moves
	Vec2 大小{2, 2};
	Color 颜色;
	Res<Picture> 图片; // replaces the flat shape, tinted with 颜色
	double 角度 = 0;
	方块形状 形状 = 方块形状::方; // for a cross, 大小 is the length and the width of its bars
	时段 移动{.开始 = 时段::从不};
	double 起始比例 = 1, 最终比例 = 1;
	时段 缩放;
	时段 显现; // by default the block is visible from the beginning
	时段 淡出{.开始 = 时段::从不};
};

// Base of short effects made of flying or glittering blocks, all drawn by one node. The blocks' places are computed
// from the effect's age, and only for drawing, so unseen effects cost nothing. Derived effects fill 方块列表, set when
// the effect ends, and may draw more. They use their own Random, so that a fight goes the same way with and without
// effects.
//
// If an effect stands among fighters, its scene needs a z above the fighters' z, and below 60, the z of damage numbers.
class 方块特效 : public Node2D {
public:
	static constexpr double 世界像素 = 3; // size of a picture's pixel in a battle
	std::vector<方块> 方块列表;

	// Seconds of game time since the effect entered the tree; pauses don't count.
	double 年龄() const;

	// --- These functions change all blocks in 方块列表, so fill the list first
	// Lets the effect face the same side as the fighter: +1 is right, −1 is left. The effect is drawn for the right
	// side, and flipped for the left side.
	void 面向(double 朝向) { set_scale({std::abs(scale().x) * 朝向, scale().y}); }
	// Applies the node's scale to the distances between blocks, but not to their size: a flattened ring still consists
	// of squares.
	void 摊平();
	// Rounds sizes and places to whole pixels; 像素 is 3 for an effect in the world, and 1 for a fighter's child.
	void 对齐像素(double 像素 = 世界像素);

	void enter() override;
	void draw(Canvas& canvas) override;
	FIELDS(方块特效, Node2D)

protected:
	// Adds a picture as a block. Each pixel of the picture is drawn 世界像素 large. Does nothing if 图片 is null.
	void 放图片(Res<Picture> 图片, 方块 其余);
	// Frees the effect after this many seconds; replaces an earlier call.
	void 定时离场(double 秒);
	// Draws the effect behind the fighter who is its parent. If its parent is no fighter, draws it behind all fighters
	// with the same parent.
	void 置于人物之下();

private:
	double _开始时间 = 0;
	Tween _离场;
};
