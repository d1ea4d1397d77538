#pragma once
#include "engine/ui/control.h"

class Label;
class ProgressBar;
struct 图鉴计数;

// Shows how much of a category has been discovered.
class 图鉴进度 : public Control {
public:
	void 显示(const 图鉴计数& 计数);

	Ref<Label> 计数标签;
	Ref<ProgressBar> 进度条;

	FIELDS(图鉴进度, Control, 计数标签, 进度条)
};
