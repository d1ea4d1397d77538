#pragma once
#include "engine/picture/recipe.h"

// Pieces of the interface, drawn in the same large pixels as the world. All are as small as they can be and are
// stretched as nine-part frames.

// Panels, cards, cells and boards: an ink outline, a border lit from the upper left, a fill.
class FramePicture : public PictureRecipe {
public:
	struct Band {
		int rows = 17;
		Color color;
		STRUCT_FIELDS(Band, rows, color)
	};

	Color ink = Color::hex(0x120f24);
	std::optional<Color> light, dark; // the border, above and left, below and right; none without them
	std::optional<Color> fill;
	double opacity = 1;               // of the fill
	std::optional<Color> top, bottom; // lines at the fill's edges
	std::optional<Band> band;         // for a title
	std::optional<Color> gleam;       // in the upper left corner
	std::vector<Color> angles;        // on opened panels: dark, middle and light tone of the metal at the corners
	std::vector<Color> rings;         // around a chosen thing, from inside to outside
	int shadow = 2;                   // rows of the ink strip beneath
	double shadow_opacity = 0.38;
	bool outlined = true;

	FIELDS(FramePicture, PictureRecipe, ink, light, dark, fill, opacity, top, bottom, band, gleam, angles, rings,
	       shadow, shadow_opacity, outlined)

private:
	Painting draw(Workshop&) const override;
};

// An ink outline, a light line, the face, and a lip of two lines. A pressed one has sunk by one pixel.
class ButtonPicture : public PictureRecipe {
public:
	Color light, face, lip, deep;
	bool pressed = false;

	FIELDS(ButtonPicture, PictureRecipe, light, face, lip, deep, pressed)

private:
	Painting draw(Workshop&) const override;
};

// What fills a bar: lighter above and, in high bars, darker below.
class BarPicture : public PictureRecipe {
public:
	Color color, light;
	int rows = 2, light_rows = 1, dark_rows = 0;

	FIELDS(BarPicture, PictureRecipe, color, light, rows, light_rows, dark_rows)

private:
	Painting draw(Workshop&) const override;
};

// The ground behind a portrait or a sign: rings around a light at the upper left.
class BackingPicture : public PictureRecipe {
public:
	int width = 30, height = 26;
	Color center, edge;

	FIELDS(BackingPicture, PictureRecipe, width, height, center, edge)

private:
	Painting draw(Workshop&) const override;
};
