#include "tools/src/pictures/contact_sheet.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/text/font.h"

namespace {
constexpr Pixel paper{108, 140, 110, 255}, cream{255, 242, 212, 255}, mark{255, 80, 160, 255};

// Draws a label in the game's font, cut off at `width`.
void write(Image& image, int x, int y, std::string_view text, int size, Pixel color, int width) {
	Font& font = Font::main();
	for (int end = x + width; !text.empty();) {
		char32_t character = next_character(text);
		int advance = int(std::lround(font.advance(character) * size));
		if (x + advance > end) break;
		GlyphImage glyph = font.glyph({.character = character, .size = double(size)});
		for (int row = 0; row < glyph.height; row++) {
			for (int i = 0; i < glyph.width; i++) {
				color.a = *glyph.at(i, row);
				image.blend(x + glyph.left + i, y + size + glyph.top + row, color);
			}
		}
		x += advance;
	}
}

constexpr int scale = 3, margin = 34, number_size = 13; // the margin holds the rulers

// The tiles in a part of a sheet, from the top left. The black outlines and shadows of neighbouring tiles touch. So
// each group of connected coloured pixels is a tile, and its outline is added afterwards.
std::vector<Box> tiles_of(const Image& sheet, Box part) {
	Image body = crop(sheet, part);
	auto take = [&](int x, int y) {
		Pixel pixel = body.at(x, y);
		body.put(x, y, {});
		return pixel.a > 0 && pixel.sum() > 36;
	};
	std::vector<Box> boxes;
	for (int y = 0; y < part.height; y++) {
		for (int x = 0; x < part.width; x++) {
			if (!take(x, y)) continue;
			int left = x, right = x, top = y, bottom = y;
			std::vector<std::pair<int, int>> todo{{x, y}};
			while (!todo.empty()) {
				auto [i, j] = todo.back();
				todo.pop_back();
				left = std::min(left, i), right = std::max(right, i);
				top = std::min(top, j), bottom = std::max(bottom, j);
				for (int dy = -1; dy <= 1; dy++) {
					for (int dx = -1; dx <= 1; dx++) {
						if (take(i + dx, j + dy)) todo.emplace_back(i + dx, j + dy);
					}
				}
			}
			boxes.push_back({part.x + left - 1, part.y + top - 1, right - left + 3, bottom - top + 3});
		}
	}
	// Loose bits, such as a hand or a spark, belong to the tile that they lie in.
	std::ranges::sort(boxes, std::greater(), [](const Box& box) { return box.width * box.height; });
	std::vector<Box> tiles;
	for (const Box& box : boxes) {
		bool loose = box.width < 7 || box.height < 7 || std::ranges::any_of(tiles, [&](const Box& tile) {
			             int x = box.x + box.width / 2, y = box.y + box.height / 2;
			             return x >= tile.x && y >= tile.y && x < tile.x + tile.width && y < tile.y + tile.height;
		             });
		if (!loose) tiles.push_back(box);
	}
	std::ranges::sort(tiles, {}, [](const Box& box) { return std::pair(box.y / 16, box.x); });
	return tiles;
}

void draw_rulers(Image& image, Box part) {
	auto next = [](int from, int step) { return (from + step - 1) / step * step; };
	for (int x = next(part.x, 10); x < part.x + part.width; x += 10) {
		int at = margin + (x - part.x) * scale, length = x % 50 == 0 ? 12 : 5;
		image.fill(at, margin - length, 1, length, Pixel::ink);
		if (x % 50 == 0) write(image, at + 2, margin - 18, std::to_string(x), number_size, Pixel::ink, 60);
	}
	for (int y = next(part.y, 10); y < part.y + part.height; y += 10) {
		int at = margin + (y - part.y) * scale, length = y % 50 == 0 ? 12 : 5;
		image.fill(margin - length, at, length, 1, Pixel::ink);
		if (y % 50 == 0) write(image, 1, at + 1, std::to_string(y), number_size, Pixel::ink, 60);
	}
}
}

Image show_tiles(TileSheets& sheets, Id name, std::optional<Box> wanted) {
	const Image& sheet = sheets.sheet(name);
	Box part = wanted.value_or(Box{0, 0, sheet.width(), sheet.height()});
	// A part no larger than a tile is taken as it is.
	bool one = part.width <= 32 && part.height <= 32;
	std::vector<Box> tiles = one ? std::vector{part} : tiles_of(sheet, part);
	Image image(margin + part.width * scale, margin + part.height * scale, paper);
	lay(image, enlarged(crop(sheet, part), scale), margin, margin);
	draw_rulers(image, part);
	for (std::size_t i = 0; i < tiles.size(); i++) {
		const Box& tile = tiles[i];
		int x = margin + (tile.x - part.x) * scale, y = margin + (tile.y - part.y) * scale;
		int width = tile.width * scale, height = tile.height * scale;
		for (int edge : {y, y + height - 1}) image.fill(x, edge, width, 1, mark);
		for (int edge : {x, x + width - 1}) image.fill(edge, y, 1, height, mark);
		std::string number = std::to_string(i + 1);
		image.fill(x, y, 8 * int(number.size()) + 2, 15, Pixel::ink);
		write(image, x + 1, y, number, number_size, cream, 60);
		log_info("%zu: { sheet: %s, place: [%d, %d, %d, %d], hash: \"%016llx\" }", i + 1, name.c_str(), tile.x, tile.y,
		         tile.width, tile.height, static_cast<unsigned long long>(TileSheets::hash(sheet, tile)));
	}
	return image;
}

Image show_pictures(const PictureAtlas& atlas, std::string_view beginning) {
	constexpr int sheet_width = 1440, label = 18, scale = 2; // `scale`: as on the screen
	struct Entry {
		const PictureInfo* picture;
		int x, y, width;
	};
	std::vector<Entry> entries;
	int x = 0, y = 0, row = 0;
	for (const auto& picture : atlas.all()) {
		if (!picture->name.text().starts_with(beginning)) continue;
		Vec2 size = picture->region.size * scale;
		int width = std::max(int(size.x), 84) + 12, height = int(size.y) + label + 10;
		if (x > 0 && x + width > sheet_width) x = 0, y += row, row = 0;
		entries.push_back({picture.get(), x, y, width});
		x += width, row = std::max(row, height);
	}
	Image image(sheet_width, std::max(1, y + row), paper);
	for (const Entry& entry : entries) {
		const Rect& region = entry.picture->region;
		Box box = Box::of(region);
		lay(image, enlarged(crop(atlas.pages()[std::size_t(entry.picture->page)], box), scale), entry.x + 4,
		    entry.y + label);
		std::string_view name = entry.picture->name.text();
		name.remove_prefix(name.rfind('/') + 1);
		write(image, entry.x + 4, entry.y + 1, name, 12, Pixel::ink, entry.width - 6);
	}
	return image;
}
