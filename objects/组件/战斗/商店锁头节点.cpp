/*
 * Shows, opens and hides a lock, always by way of 恢复, which stops the running animation and resets
 * size, opacity and icons. An interrupted fade therefore leaves no trace in the next state.
 */
#include "objects/组件/战斗/商店锁头节点.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(商店锁头节点, field_range("解锁淡出延迟", 0.05, 1), field_range("解锁淡出时长", 0.05, 1),
              field_range("出现弹入时长", 0.05, 1))

void 商店锁头节点::ready() {
	点击按钮->pressed.connect(*this, [this] { 锁头按钮按下(); });
}

void 商店锁头节点::恢复(bool 可见, bool 已解锁) {
	_动画.stop();
	set_visible(可见);
	set_scale({1, 1});
	tint.a = 1;
	锁头图标->set_visible(!已解锁);
	解锁图标->set_visible(已解锁);
}

void 商店锁头节点::显示锁定状态(bool 播放弹入) {
	恢复(true);
	if (播放弹入) _动画 = tween(*this).to("scale", Vec2{1, 1}, 出现弹入时长).from(Vec2{0.4, 0.4}).ease(Ease::BackOut);
}

void 商店锁头节点::播放解锁淡出() {
	恢复(true, true);
	_动画 = tween(*this).wait(解锁淡出延迟).then().to("tint.a", 0, 解锁淡出时长).ease(Ease::SineIn).then();
	// Hiding through 恢复 also makes the node opaque again for its next appearance.
	_动画.call([this] { 恢复(false); });
}

void 商店锁头节点::终止并隐藏() { 恢复(false); }
