#pragma once
#include "engine/draw/view.h"
#include "engine/ui/control.h"

// How a picture lies in its box. Center: in its own size times `zoom`, whatever the size of the box. Fit: as large as
// possible without being cut. Cover: as small as possible without leaving a part of the box empty. Fill: stretched; the
// edges of nine-part frames keep their width. Tile: repeated.
enum class PictureMode : std::uint8_t { Center, Fit, Cover, Fill, Tile };
ENUM_NAMES(PictureMode, Center, Fit, Cover, Fill, Tile)

class PictureBox : public Control {
public:
	const Res<Picture>& picture() const { return _picture; }
	void set_picture(Res<Picture> picture);
	// A factor for the picture's size. 0.5 shows each picture pixel as one design pixel, as in small cells.
	double zoom() const { return _zoom; }
	void set_zoom(double zoom);
	Ref<View> view; // if set, the view's picture is shown instead of `picture`
	PictureMode mode = PictureMode::Center;
	bool flip_x = false, flip_y = false;
	Vec2 shadow; // how far the shadow lies from the picture; [0, 0]: none

	void draw(Canvas& canvas) override;
	FIELDS(PictureBox, Control, view, mode, flip_x, flip_y, shadow)

protected:
	Vec2 content_size() const override;

private:
	// The picture to draw now; for an animation, its current frame. Null if there is none.
	const Picture* shown() const;
	Res<Picture> _picture;
	double _zoom = 1;
};

// A rectangle in one colour, or with a gradient to `lower_color` at the lower edge. It can have rounded corners and a
// border.
class ColorBlock : public Control {
public:
	Color color;
	std::optional<Color> lower_color;
	double radius = 0, border = 0;
	Color border_color = Color::hex(0x120f24);

	void draw(Canvas& canvas) override;
	FIELDS(ColorBlock, Control, color, lower_color, radius, border, border_color)
};
