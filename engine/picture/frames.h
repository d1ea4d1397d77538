#pragma once
#include "engine/picture/recipe.h"

// Pictures for the interface, with the same large pixels as the world. They are painted as small as possible; the game
// stretches them as nine-part frames.

// Panels, cards, cells and boards: an ink outline, a border lit from the upper left, a fill.
class FramePicture : public PictureRecipe {
public:
	struct Band {
		int rows = 17;
		Color color;
		STRUCT_FIELDS(Band, rows, color)
	};

	Color ink = Color::hex(0x120f24);
	std::optional<Color> light, dark; // border: `light` above and left, `dark` below and right; none if not set
	std::optional<Color> fill;
	double opacity = 1;               // opacity of the fill
	std::optional<Color> top, bottom; // lines at the upper and lower edge of the fill
	std::optional<Band> band;         // coloured band behind a title
	std::optional<Color> gleam;       // colour of a small reflection in the upper left corner
	std::vector<Color> angles;        // metal corners of opened panels: dark, middle and light tone
	std::vector<Color> rings;         // rings that mark a selected thing, from inside to outside
	int shadow = 2;                   // height of the shadow beneath, in rows
	double shadow_opacity = 0.38;
	bool outlined = true;

	FIELDS(FramePicture, PictureRecipe, ink, light, dark, fill, opacity, top, bottom, band, gleam, angles, rings,
	       shadow, shadow_opacity, outlined)

private:
	Painting draw(Workshop&) const override;
};

// A button, from top to bottom: an ink outline, a light line, the face, and a lower edge of two lines. A pressed button
// is painted one pixel lower.
class ButtonPicture : public PictureRecipe {
public:
	Color light, face, lip, deep;
	bool pressed = false;

	FIELDS(ButtonPicture, PictureRecipe, light, face, lip, deep, pressed)

private:
	Painting draw(Workshop&) const override;
};

// The filled part of a bar: lighter above and, in high bars, darker below.
class BarPicture : public PictureRecipe {
public:
	Color color, light;
	int rows = 2, light_rows = 1, dark_rows = 0;

	FIELDS(BarPicture, PictureRecipe, color, light, rows, light_rows, dark_rows)

private:
	Painting draw(Workshop&) const override;
};

// The background of a portrait or an icon: rings around a light at the upper left.
class BackingPicture : public PictureRecipe {
public:
	int width = 30, height = 26;
	Color center, edge;

	FIELDS(BackingPicture, PictureRecipe, width, height, center, edge)

private:
	Painting draw(Workshop&) const override;
};
