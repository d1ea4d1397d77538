#pragma once
#include "engine/time/tween.h"
#include "engine/ui/label.h"

// A whole number that rolls to its new value. Meanwhile its size jumps, and its colour shows whether it rises or falls.
// A number given as text in the data is the first value.
class RollingLabel : public Label {
public:
	void update_value(std::int64_t new_value);
	void 同步显示数值(std::int64_t new_value); // shows the number immediately, without animation

	std::int64_t target_value() const { return _target_value; }

	double animation_duration = 0.5;
	Vec2 scale_punch{1.2, 1.2};
	bool use_colors = true;
	Color color_up{0, 1, 0}, color_down{1, 0, 0};

	void ready() override;
	FIELDS(RollingLabel, Label, animation_duration, scale_punch, use_colors, color_up, color_down)

private:
	void 显示(std::int64_t value);

	std::int64_t _target_value = 0, _displayed_value = 0;
	Color _default_color;
	Vec2 _default_scale{1, 1};
	Tween _tween;
};
