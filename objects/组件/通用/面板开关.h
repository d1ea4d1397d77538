#pragma once
#include "engine/ui/control.h"

class Button;
class 开合面板;

// A small button that opens a panel and closes it again. It shows one sign while the panel is closed and another while
// it is open, and shakes at each change. While the panel is open the button lies above the darkened background. Close
// the panel through this button, so that both keep the same state.
class 面板开关 : public Control {
public:
	面板开关();
	void 设置面板打开状态(bool 打开, bool 立即完成 = false);
	bool 是否已打开面板() const { return _已打开; }
	void 播放按下动画();

	Ref<开合面板> 面板;
	Ref<Button> 按钮;
	Ref<Control> 打开图标, 关闭图标; // 打开图标 is shown while the panel is open, 关闭图标 while it is closed
	double 旋转幅度 = 8;             // degrees
	double 动画时长 = 0.35;

	void ready() override;
	FIELDS(面板开关, Control, 面板, 按钮, 打开图标, 关闭图标, 旋转幅度, 动画时长)

private:
	void 记下状态(bool 打开);
	bool _已打开 = false;
};
