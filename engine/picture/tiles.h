#pragma once
#include "engine/picture/recipe.h"

// A tile from one of the installed sheets.
class TilePicture : public PictureRecipe {
public:
	Id sheet;
	Rect place;       // where the tile was last found on the sheet
	std::string hash; // hash of the tile's pixels, in hexadecimal
	// The size of the whole picture; the tile lies at `offset` in it. Pictures that are drawn as layers need the same
	// size. If not set, the picture is the tile without transparent edges.
	std::optional<Vec2> size;
	Vec2 offset;
	bool untouched = false;    // keeps half-transparent edges and painted shadows, for smoke, magic and light
	bool black_ground = false; // removes a black background

	FIELDS(TilePicture, PictureRecipe, sheet, place, hash, size, offset, untouched, black_ground)

protected:
	Painting draw(Workshop&) const override;
};

// A white symbol from the sheets, lit from above in three tones, with an ink shadow at its lower right.
class SignPicture : public TilePicture {
public:
	std::vector<Color> lights; // dark, middle and light

	FIELDS(SignPicture, TilePicture, lights)

private:
	Painting draw(Workshop&) const override;
};

// Several pictures combined into one: a dressed hero, a stall with its sign, a row of trees.
class StackPicture : public PictureRecipe {
public:
	struct Layer {
		Res<PictureRecipe> picture;
		Vec2 at;
		STRUCT_FIELDS(Layer, picture, at)
	};
	std::vector<Layer> layers;
	std::optional<Vec2> size; // if not set, the size of the first layer
	bool strip = false;       // repeats sideways

	std::vector<const PictureRecipe*> ingredients() const override;
	bool repeats() const override { return strip; }
	FIELDS(StackPicture, PictureRecipe, layers, size, strip)

private:
	Painting draw(Workshop&) const override;
};

// A picture drawn by hand: rows of characters, one for each pixel. `colors` gives the colour for each character.
class DrawnPicture : public PictureRecipe {
public:
	std::vector<std::string> rows;
	std::map<Id, Color> colors;

	FIELDS(DrawnPicture, PictureRecipe, rows, colors)

private:
	Painting draw(Workshop&) const override;
};

// Filled polygons. Later ones cover earlier ones. Transparent edges of the picture are removed.
class ShapesPicture : public PictureRecipe {
public:
	struct Shape {
		Color color;
		std::vector<Vec2> points;
		STRUCT_FIELDS(Shape, color, points)
	};
	std::vector<Shape> shapes;

	FIELDS(ShapesPicture, PictureRecipe, shapes)

private:
	Painting draw(Workshop&) const override;
};

// The sweep of a blade: bright at the cutting edge, thin at its tail.
class SlashPicture : public PictureRecipe {
public:
	// `from` and `to` are degrees, clockwise from the right.
	double radius = 30, thickness = 9, from = -84, to = 40, flatness = 0.82;
	std::vector<Color> colors; // from the cutting edge inwards

	FIELDS(SlashPicture, PictureRecipe, radius, thickness, from, to, flatness, colors)

private:
	Painting draw(Workshop&) const override;
};

// An animation of pictures from other recipes.
class AnimationPicture : public PictureRecipe {
public:
	std::vector<Res<PictureRecipe>> frames;
	double frames_per_second = 8;

	std::vector<const PictureRecipe*> ingredients() const override;
	FIELDS(AnimationPicture, PictureRecipe, frames, frames_per_second)

private:
	Painting draw(Workshop&) const override;
};
