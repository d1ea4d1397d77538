#pragma once
#include "engine/core/resource.h"
#include "engine/picture/tile_sheets.h"

class PictureRecipe;

// The result of a recipe: the pixels, and the picture's own box within them. A glow or a shadow lies outside of the
// box.
struct Painting {
	Image image;
	Box box;
	// For a nine-part frame: widths of the strips at the edges that keep their width when the frame is stretched.
	int left = 0, top = 0, right = 0, bottom = 0;

	Painting() = default;
	Painting(Image pixels) : image(std::move(pixels)), box{0, 0, image.width(), image.height()} {}
};

// Gives recipes their ingredients: tile sheets, and pictures that are finished already.
class Workshop {
public:
	explicit Workshop(std::string sheet_folder = TileSheets::installed) : sheets(std::move(sheet_folder)) {}

	const Painting& painted(const PictureRecipe& recipe);
	// A number that changes when the picture would come out differently. It covers the fields of this recipe and of
	// those it uses, and the version of the painters.
	std::uint64_t fingerprint(const PictureRecipe& recipe);
	// The pixels of a tile. If the tile is missing, a plain shape of the same size.
	Image tile(const PictureRecipe& asking, Id sheet, Box place, std::string_view hash);
	// Whether the recipe, or one that it uses, got a plain shape for a missing tile. Its picture should be made again
	// next time.
	bool stands_in(const PictureRecipe& recipe) const { return _standing_in.contains(&recipe); }

	TileSheets sheets;

private:
	std::unordered_map<const PictureRecipe*, Painting> _painted;
	std::unordered_map<const PictureRecipe*, std::uint64_t> _fingerprints;
	std::unordered_set<const PictureRecipe*> _standing_in;
	std::vector<const PictureRecipe*> _at_work;
	std::optional<bool> _installed;
};

// A recipe for a picture. Each class is one way to make the first pixels. After that, all recipes can change them with
// the fields here, in their order.
class PictureRecipe : public Resource {
public:
	struct Hue {
		double turn = 0;                  // of the colour circle, 0 to 1
		double saturation = 1, value = 1; // factors
		double from = 0, to = 1;          // only hues between these, around the circle
		STRUCT_FIELDS(Hue, turn, saturation, value, from, to)
	};
	struct Mix {
		Color color;
		double share = 0.5;
		double light = 1;        // factor for the outcome
		bool keep_black = false; // leaves dark outlines as they are
		STRUCT_FIELDS(Mix, color, share, light, keep_black)
	};

	std::optional<Rect> part; // keeps only this part of the picture
	int doubled = 0;          // how often its size is doubled with Scale2x
	double turned = 0;        // degrees, clockwise
	std::optional<Hue> hue;
	std::vector<Color> tones;  // replace colours by brightness, from dark to light
	std::optional<Color> dye;  // a colour in light and dark tones for everything but the outline
	std::optional<Color> flat; // one colour for everything: a silhouette
	std::optional<Mix> mixed;
	std::optional<Color> outline;
	bool mirrored = false, flipped = false;

	Painting paint(Workshop& workshop) const;
	virtual std::vector<const PictureRecipe*> ingredients() const { return {}; }
	virtual bool repeats() const { return false; }

	FIELDS(PictureRecipe, Resource, part, doubled, turned, hue, tones, dye, flat, mixed, outline, mirrored, flipped)

private:
	virtual Painting draw(Workshop& workshop) const = 0;
};
