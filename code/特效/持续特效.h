#pragma once
#include "code/特效/方块特效.h"

// An effect that goes on until it is told to end, and then fades and leaves. It begins once and ends once. What it
// throws out are the emitters below it, which are quiet until it begins. Its carrier is drawn over it; parts of it that
// belong before him have a z.
class 持续特效 : public 方块特效 {
public:
	void ready() override;
	FIELDS(持续特效, 方块特效)

protected:
	// Both answer false when it is too late for that.
	bool 开始();
	bool 结束(double 淡出时间);
	bool 停止(); // the same, and whoever asks lets it leave in a way of his own
	bool 进行中() const { return _已开始 && !_已结束; }

private:
	bool _已开始 = false, _已结束 = false;
};
