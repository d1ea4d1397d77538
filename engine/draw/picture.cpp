/*
 * Builds pictures as views onto shared textures and answers questions about their pixels. Pictures
 * from one atlas page share its texture, and a part refers to the texture of its source, so no
 * pixels are copied. The code moves between two coordinate systems: `region` counts on the
 * texture, while `offset` and `whole` describe the full picture with its trimmed edges.
 */
#include "engine/draw/picture.h"
#include "engine/data/resources.h"
#include "engine/picture/atlas.h"
#include "engine/system/log.h"

DEFINE_FIELDS(Texture)
DEFINE_FIELDS(Picture, field_range("pixel", 0.01, 100))
DEFINE_FIELDS(PicturePart)

void Texture::update(int x, int y, const Image& part) {
	// Clips the part to the texture. With x = -2 and a part 5 wide, columns 0 to 2 are written
	// from the part's columns 2 to 4.
	Box box{std::max(x, 0), std::max(y, 0), 0, 0};
	box.width = std::min(x + part.width(), _width) - box.x;
	box.height = std::min(y + part.height(), _height) - box.y;
	if (box.width <= 0 || box.height <= 0) return;
	for (int row = box.y; row < box.y + box.height; row++)
		for (int column = box.x; column < box.x + box.width; column++)
			_pixels.put(column, row, part.at(column - x, row - y));
	// The list of changes is a ring: after `remembered` updates, the oldest entry is overwritten.
	_changes[_version++ % remembered] = box;
}

Picture::Picture(Res<Texture> from, double pixel) : texture(std::move(from)), pixel(pixel) {
	if (!texture) return;
	whole = texture->size();
	region.size = whole;
}

Picture::Picture(const PictureInfo& info, Res<Texture> page)
    : texture(std::move(page)), region(info.region), whole(info.size), offset(info.offset), left(info.left),
      top(info.top), right(info.right), bottom(info.bottom), frames_per_second(info.frames_per_second) {}

Res<Picture> Picture::part(const Rect& pixels) const {
	auto part = make_resource<Picture>();
	part.edit().become_part(*this, pixels);
	return part;
}

void Picture::become_part(const Picture& of, const Rect& pixels) {
	// Only stored pixels can be shown. With offset (2, 3) and a 10 × 10 region at (100, 50), the
	// part at (0, 4) of size 8 × 8 gets a 6 × 8 region at (100, 51) and the offset (2, 0). Strips
	// and frames are not taken over.
	Rect stored = Rect{of.offset, of.region.size}.intersection(pixels);
	texture = of.texture;
	region = {stored.position - of.offset + of.region.position, stored.size};
	whole = pixels.size;
	offset = stored.position - pixels.position;
	pixel = of.pixel;
}

void PicturePart::loaded() {
	if (source) become_part(*source, place);
}

Rect Picture::visible_box(double above) const {
	if (!texture) return {};
	Box box = ::visible_box(crop(texture->pixels(), Box::of(region)), int(above * 255));
	return {offset + Vec2{double(box.x), double(box.y)}, {double(box.width), double(box.height)}};
}

bool Picture::is_solid(const Rect& part) const {
	if (!_solid_rows) _solid_rows = find_solid_rows();
	// Comparing rows is enough, because a solid row is opaque over the region's full width.
	return part.position.y >= _solid_rows->first && part.end().y <= _solid_rows->end;
}

Picture::Rows Picture::find_solid_rows() const {
	Rows longest{}, now{region.position.y, region.position.y};
	if (!texture || texture->pixels().empty()) return longest;
	Box box = Box::of(region);
	auto is_clear = [&](int y) {
		for (int x = box.x; x < box.x + box.width; x++)
			if (texture->pixels().at(x, y).a < 255) return true;
		return false;
	};
	for (int y = box.y; y < box.y + box.height; y++) {
		now.end = y + 1;
		// A row with a transparent pixel empties the current group. If row 12 of rows 10 to 15 has
		// one, the result is 13 to 16, with the end excluded.
		if (is_clear(y)) now.first = now.end;
		if (now.end - now.first > longest.end - longest.first) longest = now;
	}
	return longest;
}

void add_pictures(Resources& resources, PictureAtlas atlas) {
	std::vector<Res<Texture>> pages;
	for (Image& page : atlas.pages()) pages.push_back(make_resource<Texture>(std::move(page)));
	auto make = [&](const PictureInfo& info) { return make_resource<Picture>(info, pages[std::size_t(info.page)]); };
	for (auto& info : atlas.all()) {
		auto picture = make(*info);
		// The first frame looks like the picture itself, but must be a copy: a picture that refers to itself would
		// never be freed.
		for (const PictureInfo* frame : info->frames) picture.edit().frames.push_back(make(*frame));
		picture.edit().set_path(info->name);
		resources.add(info->name, picture);
	}
}

bool add_pictures(Resources& resources) {
	PictureAtlas atlas;
	if (!atlas.load()) {
		log_error("The file of pictures is missing");
		return false;
	}
	add_pictures(resources, std::move(atlas));
	return true;
}
