#pragma once
#include "engine/ui/range.h"

// A bar that slides to each new value, fast at first. Every fighter has one over his head, and many of them change at
// the same moment in a battle. So the bar animates itself without a tween, and costs nothing while it stands still.
class 滑动条 : public ProgressBar {
public:
	滑动条() { set_frame_enabled(false); }

	// Slides from the value shown now to `数值`, even if the bar is still sliding to another value.
	void 滑到(double 数值, double 时长);
	void 停下() { _剩余时间 = 0; }
	bool 正在滑动() const { return _剩余时间 > 0; }

	void frame(double delta) override;
	FIELDS(滑动条, ProgressBar)

protected:
	void value_changed(double before) override;

private:
	double _起点 = 0, _终点 = 0;
	double _时长 = 0, _剩余时间 = 0;
};
