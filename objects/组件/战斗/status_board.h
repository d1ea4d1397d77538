#pragma once
#include "code/状态系统/状态管理器.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class PictureBox;
class 提示窗;

// Shows one status of a fighter under his health bar: an icon that flashes when the status begins, gets paler towards
// its end, and then fades out. Under the mouse or a resting finger a tooltip tells what the status does. The health bar
// assigns statuses to boards, and reuses free boards.
class StatusBoard : public Control {
public:
	StatusBoard() { pointer_mode = PointerMode::Stop; }

	void 更新状态(const 状态快照& 快照); // without `data` the icon fades out
	void 闪烁提示();
	void 停止闪烁补间();
	void 显示状态提示();
	void 隐藏状态提示();

	Ref<PictureBox> 图标;

	bool 启用自定义提示 = true; // off: the tooltip shows only the status's name
	Vec2 提示窗口偏移{0, -10};
	double 提示最大屏幕宽度比例 = 0.75;
	double 提示与状态板间距 = 8;
	double 提示内边距 = 6;
	double 提示字体大小 = 16;
	Color 提示背景颜色{0.13, 0.13, 0.16, 0.92}, 提示描边颜色{0.08, 0.08, 0.1, 1};
	Color 增益提示文字颜色{1, 0.85, 0.2, 1}, 减益提示文字颜色{1, 0.3, 0.3, 1};
	double 移动端长按预览时长 = 0.35, 移动端长按取消距离 = 24;
	double 闪烁亮度峰值 = 1.3, 闪烁回落时长 = 0.32, 移除淡出时长 = 0.26;

	void ready() override;
	void pointer(InputEvent& event) override;
	void pointer_lost() override;
	double reach() const override { return 8; } // the board is small, so touches up to 8 px outside it also count
	FIELDS(StatusBoard, Control, 图标, 启用自定义提示, 提示窗口偏移, 提示最大屏幕宽度比例, 提示与状态板间距, 提示内边距,
	       提示字体大小, 提示背景颜色, 提示描边颜色, 增益提示文字颜色, 减益提示文字颜色, 移动端长按预览时长,
	       移动端长按取消距离, 闪烁亮度峰值, 闪烁回落时长, 移除淡出时长)

private:
	double 正常不透明度() const;
	void 变亮后回落(double 不透明度, double 时长, std::function<void()> 之后);
	void 淡出();
	void 收起();
	std::string 获取提示文本() const;
	void 结束触摸();

	状态快照 _快照;
	Tween _补间;
	bool _淡出中 = false;
	Ref<提示窗> _提示;
	Tween _长按;
	Vec2 _触摸起点;
};
