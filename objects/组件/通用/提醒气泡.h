#pragma once
#include "engine/time/task.h"
#include "engine/ui/boxes.h"

// A hint that comes once, bobs for a while and goes by itself, or when it is tapped.
class 提醒气泡 : public Panel {
public:
	提醒气泡() { set_visible(false); }
	bool 显示(); // false: it has been there already
	void 隐藏();

	double 显示时长 = 7; // not in a pause
	double 渐变时长 = 0.3;

	void pointer(InputEvent& event) override;
	FIELDS(提醒气泡, Panel, 显示时长, 渐变时长)

private:
	Task<> 稍后隐藏();
	void 浮动(bool 开始);

	bool _已显示过 = false;
	RoutineToken _展示;
};
