#include "objects/组件/通用/开合面板.h"
#include "engine/time/animation_player.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/遮罩.h"
#include "objects/组件/通用/面板开关.h"

DEFINE_FIELDS(开合面板)

开合面板::开合面板() {
	set_anchor(Anchor::Full);
	set_pause_mode(PauseMode::AlwaysRuns);
	pointer_mode = PointerMode::Stop;
	press_after = usual_wait; // the second tap of a double tap must not close the panel that the first one has opened
}

void 开合面板::ready() {
	if (关闭按钮) 关闭按钮->pressed.connect(*this, &开合面板::请求关闭);
	应用打开状态(false, true);
}

void 开合面板::应用打开状态(bool 打开, bool 立即完成) {
	if (打开) 刷新();
	if (背景遮罩) 打开 ? 背景遮罩->淡入(立即完成) : 背景遮罩->淡出(立即完成);
	动效::开合(*this, 动画.get(), 打开 ? 打开动画名 : 关闭动画名, 打开, 立即完成);
}

void 开合面板::请求关闭() { 开关 ? 开关->设置面板打开状态(false) : 应用打开状态(false); }

void 开合面板::pointer(InputEvent& event) {
	if (event.kind == InputEvent::Kind::Press && event.main_button()) 请求关闭();
}
