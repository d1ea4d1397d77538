#pragma once
#include "engine/ui/boxes.h"

class AnimationPlayer;
class Label;
class Timer;

// Shows each of the game's messages for as long as it takes to read. A message that arrives during the fade-in replaces
// the text; a later one fades in again.
class 消息提醒面板 : public Panel {
public:
	static constexpr Id 分组 = "全局消息提醒";

	消息提醒面板();
	void 立即隐藏(); // called before a change of scene

	Ref<Label> 文本;
	Ref<Timer> 显示时钟;
	Ref<AnimationPlayer> 动画; // has the clips 淡入, which makes the panel visible, and 淡出
	double 最短显示时间 = 1.6; // seconds; a long message stays as long as its characters need
	double 每字时间 = 0.12;

	void ready() override;
	FIELDS(消息提醒面板, Panel, 文本, 显示时钟, 动画, 最短显示时间, 每字时间)

private:
	void 显示(const std::string& 消息);
	double 折行宽度() const; // 0: the text fits into one line
	void 动画结束(Id 名称);
	void 淡出();
};
