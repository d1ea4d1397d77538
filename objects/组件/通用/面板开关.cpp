#include "objects/组件/通用/面板开关.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/开合面板.h"

DEFINE_FIELDS(面板开关, field_range("旋转幅度", 1, 30), field_range("动画时长", 0.1, 1))

面板开关::面板开关() { set_pause_mode(PauseMode::AlwaysRuns); }

void 面板开关::ready() {
	if (面板) 面板->开关 = *this;
	if (按钮) 按钮->pressed.connect(*this, [this] { 设置面板打开状态(!_已打开); });
	记下状态(false);
}

void 面板开关::设置面板打开状态(bool 打开, bool 立即完成) {
	if (打开 == _已打开) return; // don't play the animation again
	if (!立即完成) 播放按下动画();
	记下状态(打开);
	if (面板) 面板->应用打开状态(打开, 立即完成);
}

void 面板开关::播放按下动画() { 动效::摇晃(*this, 旋转幅度, 动画时长); }

void 面板开关::记下状态(bool 打开) {
	_已打开 = 打开;
	z = 打开 && 面板 && 面板->背景遮罩 ? 1 : 0;
	if (打开图标) 打开图标->set_visible(打开);
	if (关闭图标) 关闭图标->set_visible(!打开);
}
