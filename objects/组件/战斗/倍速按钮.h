#pragma once
#include "engine/ui/control.h"

class Button;

// Sets the game's speed in a battle. The player switches it by a press, the game by itself between walking and
// fighting.
class 倍速按钮 : public Control {
public:
	倍速按钮();
	Signal<bool, double> 倍速状态变化; // whether the higher speed is on; the current speed

	void 设置倍速状态(bool 启用);
	bool 是否已启用倍速() const { return _已启用倍速; }
	void 播放按下动画();

	Ref<Button> 点击按钮;
	Ref<CanvasNode> 加速图标, 常速图标; // only one of them is visible
	double 加速倍速 = 1.5;
	// The normal speed while the player has a faster game switched on in the settings. While that is off, the normal
	// speed is 1.
	double 基础倍率 = 1.2;
	bool 离开场景时恢复正常倍速 = true;
	double 旋转幅度 = 8; // degrees
	double 动画时长 = 0.35;

	void ready() override;
	void exit() override;
	FIELDS(倍速按钮, Control, 点击按钮, 加速图标, 常速图标, 加速倍速, 基础倍率, 离开场景时恢复正常倍速, 旋转幅度,
	       动画时长)

private:
	double 目标倍速() const;
	bool _已启用倍速 = false;
};
