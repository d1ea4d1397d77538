#pragma once
#include "engine/core/fields.h"

// Counts down an interval again and again. Neighbours in the bar may change its length while it runs.
struct 战斗计时 {
	double 剩余战斗秒数 = 0;
	double 生效间隔秒数 = 0; // 0: it has never run

	void 重新开始(double 间隔) { 剩余战斗秒数 = 生效间隔秒数 = 间隔; }
	void 更改间隔(double 间隔); // the share of the interval that is left stays the same
	bool 推进(double delta);    // true in the step in which the interval is over; then the next one begins
	STRUCT_FIELDS(战斗计时, 剩余战斗秒数, 生效间隔秒数)
};
