#pragma once
#include "code/特效/方块特效.h"

// An effect that lasts until it is told to end; then it fades and frees itself. It can start and end only once.
// The emitters in the effect's branch start together with it. The effect is drawn behind the fighter who carries it;
// parts that belong in front of him need a z.
class 持续特效 : public 方块特效 {
public:
	void ready() override;
	FIELDS(持续特效, 方块特效)

protected:
	// Each of these functions works only once. Further calls do nothing and return false.
	bool 开始();
	bool 结束(double 淡出时间);
	bool 停止(); // like 结束, but without fading; the caller must free the effect
	bool 进行中() const { return _已开始 && !_已结束; }

private:
	bool _已开始 = false, _已结束 = false;
};
