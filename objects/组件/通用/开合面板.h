#pragma once
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class 遮罩;
class 面板开关;

// A panel over the whole screen, with a frame in the middle. It opens and closes with animation clips and darkens what
// is behind it; a tap beside the frame closes it. It starts closed, and runs on in a pause.
class 开合面板 : public Control {
public:
	开合面板();
	virtual void 应用打开状态(bool 打开, bool 立即完成 = false);
	// Updates the content; called each time the panel opens.
	virtual void 刷新() {}
	// Closes the panel. If 开关 is set, that button closes it, so that the button also shows the new state.
	virtual void 请求关闭();

	Ref<AnimationPlayer> 动画; // if this node or its clip is missing, the panel is simply shown or hidden
	Id 打开动画名 = "打开", 关闭动画名 = "关闭";
	Ref<遮罩> 背景遮罩; // may be shared with other panels
	Ref<Button> 关闭按钮;
	Ref<面板开关> 开关; // 面板开关 sets it in its `ready`

	void ready() override;
	void pointer(InputEvent& event) override;
	FIELDS(开合面板, Control, 动画, 打开动画名, 关闭动画名, 背景遮罩, 关闭按钮)
};
