/*
 * Turns the fields of shape nodes into canvas calls.
 */
#include "engine/draw/shapes.h"
#include "engine/draw/material.h"

DEFINE_FIELDS(Polygon)
DEFINE_FIELDS(Line, field_range("width", 0, 10000))
DEFINE_FIELDS(NinePart)
DEFINE_FIELDS(Square)
DEFINE_FIELDS(Squares)
DEFINE_FIELDS(ScreenCopy)

std::optional<Rect> Polygon::drawn_area() const {
	Rect area = Rect::around(points);
	return Rect{area.position + offset, area.size};
}

// `places` and `colors` count only with one entry for each point; with a picture, `colors` are
// ignored.
void Polygon::draw(Canvas& canvas) {
	auto inner = canvas.moved({{1, 0}, {0, 1}, offset});
	if (picture)
		canvas.polygon(*picture, points, places.size() == points.size() ? places : points, color);
	else if (colors.size() == points.size())
		canvas.polygon(points, colors);
	else
		canvas.polygon(points, color);
}

// Growing by twice the width leaves room for caps and corners that reach beyond the points.
std::optional<Rect> Line::drawn_area() const { return Rect::around(points).grown(width * 2); }

void Line::draw(Canvas& canvas) { canvas.line(points, width, color, round_caps, closed); }

void NinePart::draw(Canvas& canvas) {
	if (picture) canvas.nine_part(*picture, rect());
}
