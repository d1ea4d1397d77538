#pragma once
#include "engine/ui/control.h"

class AnimationPlayer;
class Label;
class Timer;

// Counts enemies who die in quick succession. The higher the count, the more striking the animation of each kill. A
// kill during the fade-out continues the old count.
class 连击文本 : public Control {
public:
	void 增加连击();

	Ref<Label> 文本标签; // shows only the number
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
	int _消失前连击数 = 0; // the count that a kill during the fade-out continues; otherwise 0
	int _等级 = 0;         // index in 等级表 of the level that the count has reached
};
