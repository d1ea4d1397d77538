/*
 * Keeps two numbers: the target, and the one displayed on the way to it. A tween moves the
 * displayed number while scale and colour return to the values that `ready` stored, so an
 * interrupted roll still ends in the normal look.
 */
#include "objects/组件/通用/rolling_label.h"
#include <charconv>

DEFINE_FIELDS(RollingLabel, field_range("animation_duration", 0, 60))

void RollingLabel::ready() {
	_default_color = tint;
	_default_scale = scale();
	set_pivot({0.5, 0.5});
	std::int64_t value = 0;
	auto begin = text().data(), end = begin + text().size();
	auto [rest, error] = std::from_chars(begin, end, value);
	// The whole text must be a number; with "12a" both values stay 0.
	if (error == std::errc() && rest == end) _displayed_value = _target_value = value;
}

void RollingLabel::update_value(std::int64_t new_value) {
	if (new_value == _target_value) return;
	_target_value = new_value;
	_tween.stop();
	// Compares with the number on display, not with the old target: at 40 on the way to 100, a new
	// target of 60 still counts as a rise.
	if (use_colors) tint = new_value > _displayed_value ? color_up : color_down;
	set_scale(_default_scale * scale_punch);

	_tween = tween(*this);
	_tween
	    .run(double(_displayed_value), double(new_value), animation_duration,
	         [this](double value) { 显示(round_to_int(value)); })
	    .ease(Ease::ExpoOut)
	    .to("scale", _default_scale, animation_duration)
	    .ease(Ease::ElasticOut);
	if (use_colors) _tween.then().to("tint", _default_color, 0.2);
}

void RollingLabel::同步显示数值(std::int64_t new_value) {
	_tween.stop();
	_target_value = new_value;
	tint = _default_color;
	set_scale(_default_scale);
	显示(new_value);
}

void RollingLabel::显示(std::int64_t value) {
	_displayed_value = value;
	set_text(std::to_string(value));
}
