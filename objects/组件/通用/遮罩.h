#pragma once
#include "engine/time/tween.h"
#include "engine/ui/picture_box.h"

// Darkens what lies behind a panel, by default on the whole screen. It stays hidden until 淡入, ignores taps and runs
// on in a pause. 淡入 fades it to the opacity that its tint has in the data.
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
	std::optional<double> _不透明度; // the tint's opacity when the veil is fully shown
	Tween _补间;
};
