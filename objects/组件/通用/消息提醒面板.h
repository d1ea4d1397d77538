#pragma once
#include "engine/ui/boxes.h"

class AnimationPlayer;
class Label;
class Timer;

// The toast: shows each message of Game for as long as one needs to read it. One that comes while it fades in only
// takes the other's place; any later one fades in anew.
class 消息提醒面板 : public Panel {
public:
	static constexpr Id 分组 = "全局消息提醒";

	消息提醒面板();
	void 立即隐藏(); // before another scene comes

	Ref<Label> 文本;
	Ref<Timer> 显示时钟;
	Ref<AnimationPlayer> 动画; // with 淡入, which makes the panel visible, and 淡出
	double 最短显示时间 = 1.6; // seconds; a long message stays as long as its characters need
	double 每字时间 = 0.12;
	double 最大文字宽度 = 280; // longer messages are wrapped

	void ready() override;
	FIELDS(消息提醒面板, Panel, 文本, 显示时钟, 动画, 最短显示时间, 每字时间, 最大文字宽度)

private:
	void 显示(const std::string& 消息);
	double 折行宽度() const; // 0: it fits into one line
	void 动画结束(Id 名称);
	void 淡出();
};
