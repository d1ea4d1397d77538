#include "objects/组件/战斗/暂停按钮.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/动效.h"

DEFINE_FIELDS(暂停按钮, field_range("旋转幅度", 1, 30), field_range("动画时长", 0.1, 1))

暂停按钮::暂停按钮() { set_pause_mode(PauseMode::AlwaysRuns); }

void 暂停按钮::ready() {
	if (点击按钮) 点击按钮->pressed.connect(*this, &暂停按钮::播放按下动画);
}

void 暂停按钮::播放按下动画() { 动效::摇晃(*this, 旋转幅度, 动画时长); }
