/*
 * Moves a bar's value to a target over time, and turns its frame updates off when neither a slide
 * nor lingering needs them.
 */
#include "objects/组件/通用/滑动条.h"
#include "engine/time/ease.h"

DEFINE_FIELDS(滑动条)

void 滑动条::滑到(double 数值, double 时长) {
	停下();
	if (approximately_equal(value(), 数值)) return set_value(数值);
	_起点 = value();
	_终点 = 数值;
	// The minimum keeps the division in frame away from zero.
	_时长 = _剩余时间 = std::max(时长, 0.01);
	set_frame_enabled(true);
}

void 滑动条::frame(double delta) {
	ProgressBar::frame(delta);
	if (正在滑动()) {
		_剩余时间 -= delta;
		// The easing runs on the time left: halfway from 0 to 100 it gives 0.5 * 0.5 = 0.25, so
		// the bar already stands at 75.
		set_value(正在滑动() ? lerp(_终点, _起点, eased(Ease::QuadIn, _剩余时间 / _时长)) : _终点);
	}
	if (!正在滑动() && !lingering()) set_frame_enabled(false);
}

void 滑动条::value_changed(double before) {
	ProgressBar::value_changed(before);
	if (lingering()) set_frame_enabled(true);
}
