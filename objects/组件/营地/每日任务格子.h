#pragma once
#include "code/save_system/每日任务数据.h"
#include "engine/ui/control.h"

class Button;
class Label;
class ProgressBar;
struct 每日任务状态;

ENUM_NAMES(每日任务, 挑战, 击败Boss, 通关)

// One of the daily tasks: its progress, its reward, and a button to collect the reward.
class 每日任务格子 : public Control {
public:
	void 刷新显示(const 每日任务状态& 状态);

	每日任务 任务 = 每日任务::挑战;
	Ref<Label> 进度标签, 铜币奖励标签;
	Ref<ProgressBar> 进度条;
	Ref<Button> 领取按钮;
	Ref<Control> 可领取红点;
	Ref<CanvasNode> 内容; // everything except 领取按钮
	Color 已领取色调;     // tint of 内容 after the reward has been collected

	void ready() override;
	FIELDS(每日任务格子, Control, 任务, 进度标签, 铜币奖励标签, 进度条, 领取按钮, 可领取红点, 内容, 已领取色调)

private:
	void 领取();
};
