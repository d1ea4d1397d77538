#pragma once
#include "engine/ui/control.h"

class AnimationPlayer;
class Label;
class Timer;

// Counts enemies who die in quick succession. The higher the count, the louder each kill; a kill that comes while the
// text fades takes the old count up again.
class 连击文本 : public Control {
public:
	void 增加连击();

	Ref<Label> 文本标签; // the count; what stands behind it is a text of its own
	Ref<AnimationPlayer> 动画播放器;
	Ref<Timer> 连击计时器;
	double 连击持续时间 = 4;

	void ready() override;
	FIELDS(连击文本, Control, 文本标签, 动画播放器, 连击计时器, 连击持续时间)

private:
	void 中断消失动画并续击();
	Id 增加动画();
	void 清除连击(bool 允许续击);

	int _连击数 = 0;
	int _消失前连击数 = 0; // that a kill may still take up; else 0
	int _等级 = 0;         // the highest one reached
};
