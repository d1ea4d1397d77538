#pragma once
#include "engine/time/task.h"
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class Label;
class PictureBox;
class 每日奖励商品;

// Shows a daily gift in a golden chest, which opens over the whole screen. The caller runs both routines:
//
//     co_await 奖励面板->打开金箱子(奖励); // until the player has seen it
//     …
//     co_await 奖励面板->关闭();
class 每日宝箱奖励面板 : public Control {
public:
	每日宝箱奖励面板();
	Task<> 打开金箱子(Res<每日奖励商品> 奖励);
	Task<> 关闭();

	Ref<PictureBox> 奖励图标;
	Ref<Label> 奖励标题, 奖励描述;
	Ref<Button> 获得按钮;
	Ref<AnimationPlayer> 动画播放器; // the first clip shows the panel, the last one hides it

	FIELDS(每日宝箱奖励面板, Control, 奖励图标, 奖励标题, 奖励描述, 获得按钮, 动画播放器)

private:
	Task<> 播放(Id 动画名);
};
