#include "objects/组件/背包/奇迹物格子.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(奇迹物格子, field_range("负面压缩比例", 0.6, 1), field_range("负面压缩时间", 0.01, 0.3),
              field_range("负面摇晃角度", 0, 30), field_range("负面单次摆动时间", 0.01, 0.2),
              field_range("负面摇晃次数", 1, 12), field_range("负面恢复时间", 0.01, 0.5),
              field_range("移动端长按取消距离", 0, 128))

void 奇迹物格子::设置奇迹物(const Res<物品定义>& 物品) {
	if (正在用尽()) {
		_用尽.stop();
		tint.a = 1;
	}
	设置物品堆叠(物品);
	set_visible(bool(物品));
}

void 奇迹物格子::播放用尽动画() {
	constexpr double 淡出 = 0.2;
	播放触发动画();
	_用尽 = tween(*this).to("tint.a", 0, 淡出).delay(用尽时长 - 淡出).then().call([this] {
		设置奇迹物(nullptr);
		tint.a = 1;
	});
}

void 奇迹物格子::播放负面触发动画() {
	摇晃({.缩放 = 负面压缩比例,
	      .缩放时间 = 负面压缩时间,
	      .角度 = -负面摇晃角度,
	      .末次比例 = 0.6,
	      .次数 = 负面摇晃次数,
	      .单次摆动时间 = 负面单次摆动时间,
	      .收回时间 = 负面恢复时间,
	      .闪烁颜色 = 负面闪烁颜色});
}

Vec2 奇迹物格子::触点() const { return _按下位置.value_or(screen_rect().center()); }

void 奇迹物格子::pointer(InputEvent& event) {
	using Kind = InputEvent::Kind;
	if (event.kind == Kind::Press && event.main_button()) _按下位置 = event.position;
	const bool 走远 = _按下位置 && (event.position - *_按下位置).length() >= 移动端长按取消距离;
	if (event.kind == Kind::Move && 走远 && !keeps_drags()) cancel_press_state();
	物品格子::pointer(event);
	if (event.kind == Kind::Release && event.main_button()) _按下位置.reset();
}

void 奇迹物格子::pointer_lost() {
	物品格子::pointer_lost();
	_按下位置.reset();
}
