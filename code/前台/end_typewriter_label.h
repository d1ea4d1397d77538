#pragma once
#include "engine/time/tween.h"
#include "objects/组件/通用/文本跳动节点.h"

// Types a text into a label with a click for each letter, deletes it again from its end, and can let the letters jump
// when the text is complete. Times are seconds of real time, since the screens that use it pause the game. Each call
// cancels the call before it. The cancelled call sends no signal, and a wait for its Routine returns false.
class EndTypewriterLabel : public 文本跳动节点 {
public:
	Signal<> 打字完成, 收尾完成;

	EndTypewriterLabel();
	// The routine ends when the letters have begun to jump.
	Routine 播放打字机(std::string 目标文本, double 每字时间, bool 完成后启用跳动 = false, double 跳动等待时间 = 1);
	Routine 播放倒序收尾(double 每字时间);
	void 取消播放并清空();
	void 显示全文(); // immediately, even while it is being typed or deleted

	FIELDS(EndTypewriterLabel, 文本跳动节点)

private:
	Task<> 打字(double 每字时间, bool 跳动, double 跳动等待时间);
	Task<> 收尾(double 每字时间);
	// Stops typing and jumping, and gives the label this text.
	Label* 停下(std::string 文本);
	void 显示字数(int 字数, bool 出声);

	RoutineToken _播放令牌;
	Tween _逐字;
};
