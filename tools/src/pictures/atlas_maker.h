#pragma once
#include "engine/picture/atlas.h"
#include "engine/picture/recipe.h"

// Paints all recipes and packs the outcome into pages. Pictures whose recipes have not changed are copied from the last
// atlas.
class AtlasMaker {
public:
	static constexpr int page_size = 2048;

	explicit AtlasMaker(Workshop& workshop) : _workshop(workshop) {}

	PictureAtlas make(const std::vector<Res<PictureRecipe>>& recipes, const PictureAtlas& last);
	int painted() const { return _painted; }

private:
	struct Piece {
		PictureInfo* picture;
		Image image;
	};
	void paint(const PictureRecipe& recipe, PictureInfo& picture, Image& image);
	void pack(std::vector<Piece>& pieces, PictureAtlas& atlas);

	Workshop& _workshop;
	int _painted = 0;
};
