#include "engine/ui/picture_box.h"
#include "engine/draw/canvas.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PictureBox, field_property<&PictureBox::picture, &PictureBox::set_picture>("picture"),
              field_property<&PictureBox::zoom, &PictureBox::set_zoom>("zoom"))
DEFINE_FIELDS(ColorBlock)

static constexpr Color shadow_color{0, 0, 0, 0.35f};

void PictureBox::set_picture(Res<Picture> picture) {
	if (picture == _picture) return;
	_picture = std::move(picture);
	needs_changed();
}

void PictureBox::set_zoom(double zoom) {
	if (zoom == _zoom) return;
	_zoom = zoom;
	needs_changed();
}

Vec2 PictureBox::content_size() const {
	const Picture* picture = shown();
	if (!picture || mode != PictureMode::Center) return {};
	return unless_given(picture->size() * _zoom);
}

const Picture* PictureBox::shown() const {
	if (view) return view->picture().get();
	if (!_picture || _picture->frames.size() < 2 || !in_tree()) return _picture.get();
	auto& frames = _picture->frames;
	auto number = std::uint64_t(tree()->game_time() * _picture->frames_per_second);
	return frames[number % frames.size()].get();
}

void PictureBox::draw(Canvas& canvas) {
	if (!shown()) return;
	const Picture& picture = *shown();
	Vec2 size = given_size(), whole = picture.size();
	Flip flip{flip_x, flip_y};
	if (whole.x <= 0 || whole.y <= 0) return;
	switch (mode) {
	case PictureMode::Fill:
		return picture.nine_part() ? canvas.nine_part(picture, {{}, size})
		                           : canvas.picture(picture, Rect{{}, size}, {}, flip);
	case PictureMode::Tile:
		for (double y = 0; y < size.y; y += whole.y)
			for (double x = 0; x < size.x; x += whole.x) {
				Vec2 part{std::min(whole.x, size.x - x), std::min(whole.y, size.y - y)};
				canvas.part(picture, {{}, part / picture.pixel}, {{x, y}, part}, {}, flip);
			}
		return;
	case PictureMode::Cover: {
		Vec2 part = size / std::max(size.x / whole.x, size.y / whole.y);
		return canvas.part(picture, {(whole - part) / (2 * picture.pixel), part / picture.pixel}, {{}, size}, {}, flip);
	}
	case PictureMode::Fit: whole = whole * std::min(size.x / whole.x, size.y / whole.y); break;
	case PictureMode::Center: whole = whole * _zoom; break;
	}
	// Round the place to whole picture pixels, so that the pixels of all pictures lie in the same grid.
	double pixel = picture.pixel * whole.x / picture.size().x;
	Vec2 at = (size - whole) / (2 * pixel);
	Rect to{Vec2{std::floor(at.x + 0.5), std::floor(at.y + 0.5)} * pixel, whole};
	if (shadow != Vec2()) canvas.picture(picture, Rect{to.position + shadow, whole}, shadow_color, flip);
	canvas.picture(picture, to, {}, flip);
}

void ColorBlock::draw(Canvas& canvas) {
	Vec2 size = given_size();
	if (lower_color) {
		Vec2 corners[] = {{}, {size.x, 0}, size, {0, size.y}};
		Color colors[] = {color, color, *lower_color, *lower_color};
		canvas.polygon(corners, colors);
	} else
		canvas.rectangle({{}, size}, color, radius);
	if (border > 0) canvas.border({{}, size}, border, border_color, radius);
}
