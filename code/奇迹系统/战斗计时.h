#pragma once
#include "engine/core/fields.h"

// A timer that starts again whenever its interval is over. Neighbours in the bar may change the interval while it runs.
struct 战斗计时 {
	double 剩余战斗秒数 = 0;
	double 生效间隔秒数 = 0; // 0: the timer has never run

	void 重新开始(double 间隔) { 剩余战斗秒数 = 生效间隔秒数 = 间隔; }
	// The share of the interval that remains stays the same: if half of the old interval was left, half of the new one
	// is left
	void 更改间隔(double 间隔);
	bool 推进(double delta); // true in the step in which the interval ends; the next one begins immediately
	STRUCT_FIELDS(战斗计时, 剩余战斗秒数, 生效间隔秒数)
};
