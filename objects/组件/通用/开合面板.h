#pragma once
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class 遮罩;
class 面板开关;

// A panel that opens over the whole screen: a frame in the middle, whose own taps it keeps. It comes and goes with its
// clips, darkens what is behind it, and a tap beside the frame closes it. It begins closed, and runs on in a pause.
class 开合面板 : public Control {
public:
	开合面板();
	virtual void 应用打开状态(bool 打开, bool 立即完成 = false);
	// Brings what it shows up to date; it does so itself when it opens.
	virtual void 刷新() {}
	// By way of its button, where it has one, so that this shows it too.
	virtual void 请求关闭();

	Ref<AnimationPlayer> 动画; // without it, or without one of the clips, the panel is simply shown and hidden
	Id 打开动画名 = "打开", 关闭动画名 = "关闭";
	Ref<遮罩> 背景遮罩; // may be shared with others
	Ref<Button> 关闭按钮;
	Ref<面板开关> 开关; // tells itself

	void ready() override;
	void pointer(InputEvent& event) override;
	FIELDS(开合面板, Control, 动画, 打开动画名, 关闭动画名, 背景遮罩, 关闭按钮)
};
