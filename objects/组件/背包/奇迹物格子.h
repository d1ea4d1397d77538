#pragma once
#include "objects/组件/背包/物品格子.h"

// A cell for a miracle item in the bar above the battle. It flashes and swings whenever the item acts.
class 奇迹物格子 : public 物品格子 {
public:
	void 设置奇迹物(const Res<物品定义>& 物品); // null hides the cell
	// The item has acted for the last time: plays its animation, then hides the cell.
	void 播放用尽动画();
	bool 正在用尽() const { return _用尽.running(); }
	static constexpr double 用尽时长 = 0.7;

	void 播放触发动画() { 物品格子::播放触发动画(正面闪烁颜色); }
	void 播放负面触发动画(); // the item has acted against the party
	Vec2 触点() const; // where the finger has pressed the cell; without a finger, the cell's middle; screen coordinates

	Color 正面闪烁颜色{0.42, 0.72, 1}, 负面闪烁颜色{1, 0.42, 0.42};
	double 负面压缩比例 = 0.9, 负面压缩时间 = 0.06;
	double 负面摇晃角度 = 7; // degrees
	double 负面单次摆动时间 = 0.035;
	int 负面摇晃次数 = 6;
	double 负面恢复时间 = 0.12;
	// pixels; if a finger moves this far before the long press is complete, it doesn't pick up the item
	double 移动端长按取消距离 = 24;

	void pointer(InputEvent& event) override;
	void pointer_lost() override;
	FIELDS(奇迹物格子, 物品格子, 正面闪烁颜色, 负面闪烁颜色, 负面压缩比例, 负面压缩时间, 负面摇晃角度, 负面单次摆动时间,
	       负面摇晃次数, 负面恢复时间, 移动端长按取消距离)

private:
	std::optional<Vec2> _按下位置;
	Tween _用尽;
};
