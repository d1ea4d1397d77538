#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class Button;

// A lock that can be pressed. On an item of the merchant, a press removes the lock. Beside the items, this node shows a
// lock that the player can still use, and a press lets him choose an item for it.
class 商店锁头节点 : public Control {
public:
	Signal<> 锁头按钮按下;

	商店锁头节点() { set_visible(false); }
	void 显示锁定状态(bool 播放弹入 = false);
	void 播放解锁淡出(); // the lock opens, then fades out
	void 终止并隐藏();

	Ref<CanvasNode> 锁头图标, 解锁图标;
	Ref<Button> 点击按钮;
	double 解锁淡出延迟 = 0.15, 解锁淡出时长 = 0.45, 出现弹入时长 = 0.2;

	void ready() override;
	FIELDS(商店锁头节点, Control, 锁头图标, 解锁图标, 点击按钮, 解锁淡出延迟, 解锁淡出时长, 出现弹入时长)

private:
	void 恢复(bool 可见, bool 已解锁 = false);

	Tween _动画;
};
