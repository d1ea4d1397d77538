/*
 * Rescales and steps a countdown, carrying any overshoot into the next interval.
 */
#include "code/奇迹系统/战斗计时.h"
#include "engine/time/timeline.h"

DEFINE_FIELDS(战斗计时, field_range("剩余战斗秒数", 0, 3600), field_range("生效间隔秒数", 0, 3600))

void 战斗计时::更改间隔(double 间隔) {
	const double 剩余比例 = 生效间隔秒数 > 0 ? std::min(剩余战斗秒数 / 生效间隔秒数, 1.0) : 1;
	剩余战斗秒数 = 间隔 * 剩余比例;
	生效间隔秒数 = 间隔;
}

bool 战斗计时::推进(double delta) {
	剩余战斗秒数 -= delta;
	if (剩余战斗秒数 > TimePassed::rounding) return false;
	// From -0.02, an interval of 3 restarts at 2.98.
	剩余战斗秒数 += 生效间隔秒数;
	return true;
}
