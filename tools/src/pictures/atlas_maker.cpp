#include "tools/src/pictures/atlas_maker.h"
#include "engine/picture/tiles.h"

namespace {
// Space between pictures. A material that draws outlines needs clear pixels around each picture.
constexpr int gap = 2;
}

PictureAtlas AtlasMaker::make(const std::vector<Res<PictureRecipe>>& recipes, const PictureAtlas& last) {
	PictureAtlas atlas;
	std::vector<Piece> pieces;
	for (const Res<PictureRecipe>& recipe : recipes) {
		PictureInfo& picture = atlas.add(recipe->path());
		Piece piece{&picture, {}};
		std::uint64_t fingerprint = _workshop.fingerprint(*recipe);
		if (const PictureInfo* old = last.find(picture.name); old && old->recipe == fingerprint) {
			picture = *old;
			piece.image = crop(last.pages()[std::size_t(old->page)], Box::of(old->region));
		} else {
			paint(*recipe, picture, piece.image);
			// If only a plain shape could be drawn in place of the picture, the next build has to paint it again. So
			// store the fingerprint 0, which matches no recipe.
			picture.recipe = _workshop.stands_in(*recipe) ? 0 : fingerprint;
		}
		pieces.push_back(std::move(piece));
	}
	for (const Res<PictureRecipe>& recipe : recipes) {
		auto animation = dynamic_cast<const AnimationPicture*>(recipe.get());
		if (!animation) continue;
		auto& picture = const_cast<PictureInfo&>(*atlas.find(recipe->path()));
		picture.frames.clear();
		picture.frames_per_second = animation->frames_per_second;
		for (const PictureRecipe* frame : animation->ingredients()) {
			if (const PictureInfo* found = atlas.find(frame->path())) picture.frames.push_back(found);
		}
	}
	pack(pieces, atlas);
	return atlas;
}

void AtlasMaker::paint(const PictureRecipe& recipe, PictureInfo& picture, Image& image) {
	_painted++;
	const Painting& painting = _workshop.painted(recipe);
	picture.left = painting.left, picture.right = painting.right;
	picture.top = painting.top, picture.bottom = painting.bottom;
	picture.repeats = recipe.repeats();
	Box kept = visible_box(painting.image);
	if (picture.nine_part()) kept = {0, 0, painting.image.width(), painting.image.height()};
	if (picture.repeats) kept.x = 0, kept.width = painting.image.width();
	image = crop(painting.image, kept);
	picture.region.size = {double(kept.width), double(kept.height)};
	picture.size = {double(painting.box.width), double(painting.box.height)};
	picture.offset = {double(kept.x - painting.box.x), double(kept.y - painting.box.y)};
}

void AtlasMaker::pack(std::vector<Piece>& pieces, PictureAtlas& atlas) {
	std::vector<Piece*> by_height;
	for (Piece& piece : pieces) by_height.push_back(&piece);
	std::ranges::sort(by_height, [](const Piece* a, const Piece* b) {
		return std::tuple(-a->image.height(), -a->image.width(), a->picture->name) <
		       std::tuple(-b->image.height(), -b->image.width(), b->picture->name);
	});

	// Rows from top to bottom, each as high as its first picture. Equal pictures share their pixels.
	int page = 0, x = gap, y = gap, row_height = 0;
	std::unordered_map<std::uint64_t, const Piece*> known;
	for (Piece* piece : by_height) {
		const Image& image = piece->image;
		std::uint64_t content = TileSheets::hash(image, {0, 0, image.width(), image.height()});
		auto [same, fresh] = known.try_emplace(content, piece);
		if (!fresh && same->second->image == image && same->second->picture->repeats == piece->picture->repeats) {
			piece->picture->page = same->second->picture->page;
			piece->picture->region = same->second->picture->region;
			continue;
		}
		if (x + image.width() + gap > page_size) x = gap, y += row_height + gap, row_height = 0;
		if (y + image.height() + gap > page_size) page++, x = y = gap, row_height = 0;
		piece->picture->page = page;
		piece->picture->region.position = {double(x), double(y)};
		row_height = std::max(row_height, image.height());
		x += image.width() + gap;
	}

	std::vector<int> heights(std::size_t(page) + 1, 1);
	for (const Piece& piece : pieces) {
		int& height = heights[std::size_t(piece.picture->page)];
		height = std::max(height, int(piece.picture->region.end().y) + gap);
	}
	for (int height : heights) atlas.pages().emplace_back(page_size, height);
	for (const Piece& piece : pieces) {
		Image& target = atlas.pages()[std::size_t(piece.picture->page)];
		int left = int(piece.picture->region.position.x), top = int(piece.picture->region.position.y);
		int width = piece.image.width(), beyond = piece.picture->repeats ? 1 : 0;
		for (int row = 0; row < piece.image.height(); row++) {
			// The renderer may read just beyond the left or right edge of a strip. So the pixels of the opposite edge
			// are repeated there.
			for (int i = -beyond; i < width + beyond; i++)
				target.put(left + i, top + row, piece.image.at((i + width) % width, row));
		}
	}
}
