#include "objects/组件/战斗/冷却帘.h"
#include "engine/draw/canvas.h"

DEFINE_FIELDS(冷却帘, field_range("剩余比例", 0, 1))

namespace {
constexpr Color 边线颜色 = Color::hex(0xfff2d4).with_alpha(0.6F);
}

void 冷却帘::draw(Canvas& canvas) {
	constexpr double 格 = 2; // size of a picture's pixel
	if (剩余比例 <= 0) return;
	const auto [宽, 高] = given_size();
	const double 帘高 = std::clamp(std::round(高 * 剩余比例 / 格) * 格, 0.0, 高 - 格);
	canvas.rectangle({{}, {宽, 帘高}}, 颜色);
	canvas.rectangle({{0, 帘高}, {宽, 格}}, 边线颜色);
}
