#pragma once
#include "engine/ui/control.h"

class Button;

// The button that pauses a battle. The button itself only plays an animation; the HUD listens to it and pauses the
// game.
class 暂停按钮 : public Control {
public:
	暂停按钮();
	void 播放按下动画();

	Ref<Button> 点击按钮;
	double 旋转幅度 = 8; // degrees
	double 动画时长 = 0.35;

	void ready() override;
	FIELDS(暂停按钮, Control, 点击按钮, 旋转幅度, 动画时长)
};
