#pragma once
#include "engine/core/id.h"
#include "engine/core/math.h"
#include "engine/picture/image.h"

// A finished picture. All lengths are in picture pixels; the game usually draws a picture pixel as 2 × 2 design pixels.
struct PictureInfo {
	Id name;
	int page = 0;
	Rect region; // the picture's pixels on the page
	// `size` is the size of the whole picture, `offset` the region's place in it: the page does not store transparent
	// edges. Pictures that are drawn as layers (body, armour, helmet, weapon) have the same `size` and fit when drawn
	// at the same place. Glow and shadow of a frame may lie outside of the picture: then the offset is negative or the
	// region larger than the size.
	Vec2 size, offset;
	// The widths of the four strips at the region's edges, for a nine-part frame. They stay the same when the frame is
	// stretched.
	double left = 0, top = 0, right = 0, bottom = 0;
	bool repeats = false; // can be repeated sideways: the right edge fits the left edge
	// The frames of an animation, in order. This entry itself shows the first of them.
	std::vector<const PictureInfo*> frames;
	double frames_per_second = 0;
	std::uint64_t recipe = 0; // fingerprint of its recipe, so that the packer paints only changed pictures again

	bool nine_part() const { return left + top + right + bottom > 0; }
};

// All pictures by their names. tools/pictures writes this file.
class PictureAtlas {
public:
	// Returns false and leaves the atlas empty if the file is missing or of another version.
	bool load(const std::string& path);
	// Loads the game's own pictures: pictures.atlas in the program's folder.
	bool load();
	bool save(const std::string& path) const;

	const PictureInfo* find(Id name) const;
	const std::vector<std::unique_ptr<PictureInfo>>& all() const { return _pictures; }
	PictureInfo& add(Id name);
	// The pages are the textures that hold the pictures. The caller may move them out of the atlas.
	std::vector<Image>& pages() { return _pages; }
	const std::vector<Image>& pages() const { return _pages; }

private:
	std::vector<std::unique_ptr<PictureInfo>> _pictures;
	std::unordered_map<Id, const PictureInfo*> _by_name;
	std::vector<Image> _pages;
};
