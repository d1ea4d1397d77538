#pragma once
#include "engine/core/resource.h"
#include "engine/picture/tile_sheets.h"

class PictureRecipe;

// The result of a recipe: the pixels, and the picture's own box within them. A glow or a shadow lies outside of the
// box.
struct Painting {
	Image image;
	Box box;
	// The widths of the four strips at the edges, for a nine-part frame. They stay the same when the frame is
	// stretched.
	int left = 0, top = 0, right = 0, bottom = 0;

	Painting() = default;
	Painting(Image pixels) : image(std::move(pixels)), box{0, 0, image.width(), image.height()} {}
};

// Paints recipes, and gives them what they need: tile sheets and the finished pictures of other recipes.
class Workshop {
public:
	explicit Workshop(std::string sheet_folder = TileSheets::installed) : sheets(std::move(sheet_folder)) {}

	const Painting& painted(const PictureRecipe& recipe);
	// A number that changes when the picture would look different. It depends on the fields of this recipe, on those of
	// the recipes it uses, and on `painters_version`.
	std::uint64_t fingerprint(const PictureRecipe& recipe);
	// The pixels of a tile. If the tile is missing, a plain shape of the same size.
	Image tile(const PictureRecipe& asking, Id sheet, Box place, std::string_view hash);
	// Whether this recipe, or one that it uses, got a plain shape instead of a missing tile. Such a picture should be
	// painted again next time.
	bool stands_in(const PictureRecipe& recipe) const { return _standing_in.contains(&recipe); }

	TileSheets sheets;

private:
	std::unordered_map<const PictureRecipe*, Painting> _painted;
	std::unordered_map<const PictureRecipe*, std::uint64_t> _fingerprints;
	std::unordered_set<const PictureRecipe*> _standing_in;
	std::vector<const PictureRecipe*> _at_work;
	std::optional<bool> _installed;
};

// A recipe for a picture. Each subclass paints a picture in its own way. The fields in this base class then change the
// result, in the order in which they are listed here.
class PictureRecipe : public Resource {
public:
	struct Hue {
		double turn = 0;                  // how far hues are moved; 1 is once around the colour circle
		double saturation = 1, value = 1; // factors
		double from = 0, to = 1;          // only hues between these two are changed (0 to 1 around the colour circle)
		STRUCT_FIELDS(Hue, turn, saturation, value, from, to)
	};
	struct Mix {
		Color color;
		double share = 0.5;
		double light = 1;        // the mixed colours are multiplied by this
		bool keep_black = false; // dark outlines are not changed
		STRUCT_FIELDS(Mix, color, share, light, keep_black)
	};

	std::optional<Rect> part; // keeps only this part of the picture
	int doubled = 0;          // how often its size is doubled with Scale2x
	double turned = 0;        // degrees, clockwise
	std::optional<Hue> hue;
	std::vector<Color> tones;  // colours are replaced by these tones according to their brightness, from dark to light
	std::optional<Color> dye;  // everything except the outline is painted in light and dark tones of this colour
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
