#pragma once
#include "engine/draw/canvas.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"

// When something changes: so many seconds after the effect has begun, and for how long.
struct 时段 {
	double 开始 = 0, 时长 = 0;
	Ease 缓动 = Ease::Linear;

	// 0 until it begins, 1 from its end on.
	double 进度(double 年龄) const;
	static constexpr double 从不 = std::numeric_limits<double>::infinity(); // does it begin
};

enum class 方块形状 : std::uint8_t { 方, 十字 };

// A flat block of one colour that moves, grows, appears and fades. All of it follows from the effect's age.
struct 方块 {
	Vec2 起点, 终点; // of its middle; one that doesn't move needs no end
	Vec2 大小{2, 2};
	Color 颜色;
	Res<Picture> 图片; // drawn in this colour, in place of a flat shape
	double 角度 = 0;
	方块形状 形状 = 方块形状::方; // a cross has this size's first side as its length, the second as its width
	时段 移动{.开始 = 时段::从不};
	double 起始比例 = 1, 最终比例 = 1;
	时段 缩放;
	时段 显现; // by default it is there from the beginning
	时段 淡出{.开始 = 时段::从不};
};

// What flies and glitters for a moment: any number of blocks, drawn by one node. While nobody looks they cost nothing,
// since nobody moves them; where each one is follows from the time. Kinds of effects build on it: they put in their
// blocks, say when they go, and may draw more. They draw lots with a Random of their own, so that a fight goes the same
// with and without them.
//
// Among the fighters in the world, an effect's scene has a z between theirs and that of the numbers (60).
class 方块特效 : public Node2D {
public:
	static constexpr double 世界像素 = 3; // of the pictures in a battle
	std::vector<方块> 方块列表;

	// Seconds of game time since it entered the tree; it stands still in a pause.
	double 年龄() const;

	// --- For all blocks that are there, once they have been laid out
	// What points to the right points to where a fighter looks (+1 or −1).
	void 面向(double 朝向) { set_scale({std::abs(scale().x) * 朝向, scale().y}); }
	// Its scale moves them apart, and leaves them as large as they are: a ring on the ground still consists of squares.
	void 摊平();
	// They consist of whole pixels, like the pictures around them: 3 is one in the world, and 1 on a fighter.
	void 对齐像素(double 像素 = 世界像素);

	void enter() override;
	void draw(Canvas& canvas) override;
	FIELDS(方块特效, Node2D)

protected:
	// A block that is a picture of its scene, as large as those around it; null: none.
	void 放图片(Res<Picture> 图片, 方块 其余);
	// It is freed so many seconds from now, whatever was said before.
	void 定时离场(double 秒);
	// Whoever carries it is drawn over it. So are the fighters beside it, and always will be: their own order changes
	// all the time.
	void 置于人物之下();

private:
	double _开始时间 = 0;
	Tween _离场;
};
