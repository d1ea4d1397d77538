#pragma once
#include "engine/ui/control.h"

// Darkens the upper part of a skill that cools down: the share 剩余比例 of its height, with a line at the lower edge.
class 冷却帘 : public Control {
public:
	double 剩余比例 = 0;
	Color 颜色 = Color::hex(0x120f24).with_alpha(0.45F);

	void draw(Canvas& canvas) override;
	FIELDS(冷却帘, Control, 剩余比例, 颜色)
};
