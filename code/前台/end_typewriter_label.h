#pragma once
#include "engine/time/tween.h"
#include "objects/组件/通用/文本跳动节点.h"

// Types a text into a label with a click for each letter, takes it off again from its end, and can let the letters jump
// once it stands. Times are seconds of the player's clock: the screens that use it pause the game. Each call ends what
// the one before had begun; a text that did not come to its end sends no signal, and its Routine answers false to who
// waits for it.
class EndTypewriterLabel : public 文本跳动节点 {
public:
	Signal<> 打字完成, 收尾完成;

	EndTypewriterLabel();
	// The routine is over when the letters have begun to jump.
	Routine 播放打字机(std::string 目标文本, double 每字时间, bool 完成后启用跳动 = false, double 跳动等待时间 = 1);
	Routine 播放倒序收尾(double 每字时间);
	void 取消播放并清空();
	void 显示全文(); // at once, whatever was being done to it

	FIELDS(EndTypewriterLabel, 文本跳动节点)

private:
	Task<> 打字(double 每字时间, bool 跳动, double 跳动等待时间);
	Task<> 收尾(double 每字时间);
	// Ends what runs, and leaves the label's text plain and at rest.
	Label* 停下(std::string 文本);
	void 显示字数(int 字数, bool 出声);

	RoutineToken _播放令牌;
	Tween _逐字;
};
