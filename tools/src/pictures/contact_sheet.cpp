#include "tools/src/pictures/contact_sheet.h"
#include "engine/system/log.h"
#include <ft2build.h>
#include FT_FREETYPE_H

namespace {
constexpr Pixel paper{108, 140, 110, 255}, ink{18, 15, 36, 255}, cream{255, 242, 212, 255}, mark{255, 80, 160, 255};

// Writes labels with the font that the game uses.
class Pen {
public:
	explicit Pen(int size) : _size(size) {
		if (FT_Init_FreeType(&_library) || FT_New_Face(_library, font, 0, &_face)) return;
		FT_Set_Pixel_Sizes(_face, 0, FT_UInt(size));
	}
	~Pen() { FT_Done_FreeType(_library); }
	Pen(const Pen&) = delete;
	Pen& operator=(const Pen&) = delete;

	void write(Image& image, int x, int y, std::string_view text, Pixel color, int width) {
		int end = x + width;
		while (!text.empty() && _face) {
			if (FT_Load_Char(_face, next(text), FT_LOAD_RENDER)) continue;
			const FT_GlyphSlot glyph = _face->glyph;
			if (x + int(glyph->advance.x >> 6) > end) break;
			for (int row = 0; row < int(glyph->bitmap.rows); row++) {
				for (int i = 0; i < int(glyph->bitmap.width); i++) {
					Pixel pixel = color;
					pixel.a = glyph->bitmap.buffer[row * glyph->bitmap.pitch + i];
					image.blend(x + glyph->bitmap_left + i, y + _size - glyph->bitmap_top + row, pixel);
				}
			}
			x += int(glyph->advance.x >> 6);
		}
	}

private:
	static constexpr const char* font = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
	static FT_ULong next(std::string_view& text) {
		auto first = static_cast<unsigned char>(text[0]);
		std::size_t length = std::min<std::size_t>(first < 0x80   ? 1
		                                           : first < 0xe0 ? 2
		                                           : first < 0xf0 ? 3
		                                                          : 4,
		                                           text.size());
		FT_ULong code = length == 1 ? first : first & (0xff >> (length + 1));
		for (std::size_t i = 1; i < length; i++) code = code << 6 | (text[i] & 0x3f);
		text.remove_prefix(length);
		return code;
	}
	int _size;
	FT_Library _library = nullptr;
	FT_Face _face = nullptr;
};

// Pieces of a sheet whose pixels hang together, from the top left.
std::vector<Box> tiles_of(const Image& sheet, Box part) {
	std::vector<char> seen(std::size_t(part.width) * part.height);
	auto open = [&](int x, int y) {
		if (x < 0 || y < 0 || x >= part.width || y >= part.height) return false;
		return !seen[std::size_t(y) * part.width + x] && sheet.at(part.x + x, part.y + y).a > 0;
	};
	std::vector<Box> boxes;
	for (int y = 0; y < part.height; y++) {
		for (int x = 0; x < part.width; x++) {
			if (!open(x, y)) continue;
			int left = x, right = x, top = y, bottom = y;
			std::vector<std::pair<int, int>> todo{{x, y}};
			seen[std::size_t(y) * part.width + x] = 1;
			while (!todo.empty()) {
				auto [i, j] = todo.back();
				todo.pop_back();
				left = std::min(left, i), right = std::max(right, i), top = std::min(top, j),
				bottom = std::max(bottom, j);
				for (int dy = -1; dy <= 1; dy++) {
					for (int dx = -1; dx <= 1; dx++) {
						if (!open(i + dx, j + dy)) continue;
						seen[std::size_t(j + dy) * part.width + i + dx] = 1;
						todo.emplace_back(i + dx, j + dy);
					}
				}
			}
			if (right - left > 3 && bottom - top > 3)
				boxes.push_back({part.x + left, part.y + top, right - left + 1, bottom - top + 1});
		}
	}
	return boxes;
}
}

Image show_tiles(TileSheets& sheets, Id name, std::optional<Box> wanted) {
	const Image& sheet = sheets.sheet(name);
	Box part = wanted.value_or(Box{0, 0, sheet.width(), sheet.height()});
	std::vector<Box> tiles = tiles_of(sheet, part);
	if (wanted && part.width <= 32 && part.height <= 32) tiles = {part};
	constexpr int scale = 3;
	Image image(part.width * scale, part.height * scale, paper);
	lay(image, enlarged(crop(sheet, part), scale), 0, 0);
	Pen pen(13);
	for (std::size_t i = 0; i < tiles.size(); i++) {
		Box tile = tiles[i];
		int x = (tile.x - part.x) * scale, y = (tile.y - part.y) * scale, right = tile.width * scale,
		    down = tile.height * scale;
		image.fill(x, y, right, 1, mark), image.fill(x, y, 1, down, mark);
		std::string number = std::to_string(i + 1);
		image.fill(x, y, 8 * int(number.size()) + 2, 15, ink);
		pen.write(image, x + 1, y, number, cream, 60);
		log_info("%zu: { sheet: %s, place: [%d, %d, %d, %d], hash: \"%016llx\" }", i + 1, name.c_str(), tile.x, tile.y,
		         tile.width, tile.height, static_cast<unsigned long long>(TileSheets::hash(sheet, tile)));
	}
	return image;
}

Image show_pictures(const PictureAtlas& atlas, std::string_view beginning) {
	constexpr int sheet_width = 1440, label = 18, scale = 2;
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
	Pen pen(12);
	for (const Entry& entry : entries) {
		const Rect& region = entry.picture->region;
		Box box{int(region.position.x), int(region.position.y), int(region.size.x), int(region.size.y)};
		lay(image, enlarged(crop(atlas.pages()[std::size_t(entry.picture->page)], box), scale), entry.x + 4,
		    entry.y + label);
		std::string_view name = entry.picture->name.text();
		name.remove_prefix(name.rfind('/') + 1);
		pen.write(image, entry.x + 4, entry.y + 1, name, ink, entry.width - 6);
	}
	return image;
}
