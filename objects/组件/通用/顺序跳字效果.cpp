#include "objects/组件/通用/顺序跳字效果.h"

DEFINE_FIELDS(顺序跳字效果)

void 顺序跳字效果::change(TaggedGlyph& glyph, const TagParameters& parameters) const {
	constexpr double shortest = 0.01;
	double count = std::max(parameters.number("count", 1), 1.0), height = std::max(parameters.number("amp", 5), 0.0);
	double jump = std::max(parameters.number("dur", 0.18), shortest);
	double interval = std::max(parameters.number("interval", jump), shortest);
	double rest = std::max(parameters.number("pause", 0.12), 0.0);
	Vec2 way{parameters.number("dir_x", 0), parameters.number("dir_y", -1)};
	if (way.dot(way) <= 0.0001) way = {0, -1};

	double round = std::max((count - 1) * interval + jump + rest, jump);
	double passed =
	    std::fmod(std::max(glyph.time - parameters.number("start", 0), 0.0), round) - glyph.index * interval;
	if (passed < 0 || passed > jump) return;
	glyph.offset += way.normalized() * (height * std::sin(passed / jump * std::numbers::pi));
}
