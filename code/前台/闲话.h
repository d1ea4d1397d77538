#pragma once
#include "code/前台/end_typewriter_label.h"

// A short remark: a line fades in over the picture, is typed, lets its letters jump and fades out again. The next
// remark replaces it immediately. Fades follow the game's speed, everything else runs in real time.
class 闲话 : public EndTypewriterLabel {
public:
	// The routine ends when the line has faded out. A blank text shows nothing.
	Routine 说(const std::string& 文本);
	void 住口();

	// Seconds.
	double 每字时间 = 0.075, 跳动等待 = 1, 完成后停留时间 = 2.4, 淡入时间 = 0.2, 淡出时间 = 0.3;

	void ready() override { 住口(); }
	FIELDS(闲话, EndTypewriterLabel, 每字时间, 跳动等待, 完成后停留时间, 淡入时间, 淡出时间)

private:
	Task<> 说完(std::string 文本);
	Task<bool> 渐变(double 不透明度, double 秒数);

	RoutineToken _这句;
	Tween _渐变;
};
