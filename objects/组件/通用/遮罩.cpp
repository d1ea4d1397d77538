#include "objects/组件/通用/遮罩.h"

DEFINE_FIELDS(遮罩, field_range("淡入时间", 0.05, 1), field_range("淡出时间", 0.05, 1))

遮罩::遮罩() {
	set_anchor(Anchor::Full);
	set_pause_mode(PauseMode::AlwaysRuns);
	color = Color::hex(0x120f24).with_alpha(0.62);
	lower_color = Color::hex(0x120f24).with_alpha(0.8);
}

void 遮罩::enter() {
	if (!_不透明度) _不透明度 = tint.a > 0.001 ? tint.a : 1;
	隐藏();
}

void 遮罩::淡入(bool 立即) {
	_补间.stop();
	set_visible(true);
	tint.a = 立即 ? *_不透明度 : 0;
	if (立即) return;
	_补间 = tween(*this).to("tint.a", *_不透明度, 淡入时间).ease(Ease::SineOut);
}

void 遮罩::淡出(bool 立即) {
	if (立即 || !visible()) return 隐藏();
	_补间.stop();
	_补间 = tween(*this).to("tint.a", 0, 淡出时间).ease(Ease::SineIn).then().call([this] { 隐藏(); });
}

void 遮罩::隐藏() {
	_补间.stop();
	tint.a = 0;
	set_visible(false);
}
