#pragma once
#include "engine/time/tween.h"
#include "engine/ui/picture_box.h"

// Darkens what lies behind a panel, on the whole screen unless its place says otherwise. It stays hidden until it is
// faded in, takes no taps and goes on in a pause. Its tint is what it fades to.
class 遮罩 : public ColorBlock {
public:
	遮罩();
	void 淡入(bool 立即 = false);
	void 淡出(bool 立即 = false);

	double 淡入时间 = 0.2, 淡出时间 = 0.3;

	void enter() override;
	FIELDS(遮罩, ColorBlock, 淡入时间, 淡出时间)

private:
	void 隐藏();
	std::optional<double> _不透明度; // when it is shown
	Tween _补间;
};
