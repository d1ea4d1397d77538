#pragma once
#include "engine/core/fields.h"

// Tells when an interval has passed that neighbours in the bar may change while it runs.
struct 战斗计时 {
	double 剩余战斗秒数 = 0;
	double 生效间隔秒数 = 0; // 0: it has never run

	void 重新开始(double 间隔) { 剩余战斗秒数 = 生效间隔秒数 = 间隔; }
	void 更改间隔(double 间隔); // the same share of it is left
	bool 推进(double delta);    // true in the step in which it has passed; then the next one runs
	STRUCT_FIELDS(战斗计时, 剩余战斗秒数, 生效间隔秒数)
};
