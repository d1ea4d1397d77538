#pragma once
#include "engine/time/task.h"
#include "engine/ui/boxes.h"

// A hint that appears once, bobs, and disappears after a while or when it is tapped.
class 提醒气泡 : public Panel {
public:
	提醒气泡() { set_visible(false); }
	bool 显示(); // false: it has been shown before
	void 隐藏();

	double 显示时长 = 7; // seconds; a pause stops the time
	double 渐变时长 = 0.3;

	void pointer(InputEvent& event) override;
	FIELDS(提醒气泡, Panel, 显示时长, 渐变时长)

private:
	Task<> 稍后隐藏();
	void 浮动(bool 开始);

	bool _已显示过 = false;
	RoutineToken _展示;
};
