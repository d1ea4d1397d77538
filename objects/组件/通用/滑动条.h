#pragma once
#include "engine/ui/range.h"

// A bar that slides to each new value, fast at first. There is one over every fighter's head, and a battle changes many
// of them at the same moment: so it moves by itself, without a tween, and costs nothing while it stands still.
class 滑动条 : public ProgressBar {
public:
	滑动条() { set_frame_enabled(false); }

	// Starts from the value shown now, also while it still slides to another one.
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
