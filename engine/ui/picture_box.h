#pragma once
#include "engine/draw/view.h"
#include "engine/ui/control.h"

// How a picture lies in its box. Centre: at its own size times `zoom`, whatever the box. Fit: as large as it can be
// whole. Cover: as small as it can be and leave nothing free. Fill: stretched; frames keep their edges. Tile: again and
// again.
enum class PictureMode : std::uint8_t { Center, Fit, Cover, Fill, Tile };
ENUM_NAMES(PictureMode, Center, Fit, Cover, Fill, Tile)

class PictureBox : public Control {
public:
	const Res<Picture>& picture() const { return _picture; }
	void set_picture(Res<Picture> picture);
	// 0.5 shows an item pixel by pixel, as in small cells.
	double zoom() const { return _zoom; }
	void set_zoom(double zoom);
	Ref<View> view; // whose picture is shown, in place of the other
	PictureMode mode = PictureMode::Center;
	bool flip_x = false, flip_y = false;
	Vec2 shadow; // what stands before its ground throws one of ink

	void draw(Canvas& canvas) override;
	FIELDS(PictureBox, Control, view, mode, flip_x, flip_y, shadow)

protected:
	Vec2 content_size() const override;

private:
	// The frame that is due now, for a picture with several; null for nothing.
	const Picture* shown() const;
	Res<Picture> _picture;
	double _zoom = 1;
};

// A flat colour, also with rounded corners and a border, or one that runs to another at the lower edge.
class ColorBlock : public Control {
public:
	Color color;
	std::optional<Color> lower_color;
	double radius = 0, border = 0;
	Color border_color = Color::hex(0x120f24);

	void draw(Canvas& canvas) override;
	FIELDS(ColorBlock, Control, color, lower_color, radius, border, border_color)
};
