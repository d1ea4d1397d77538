#include "engine/text/font.h"
#include "engine/system/log.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace {
constexpr const char* known_places[] = {
    "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
    "/usr/share/fonts/wqy-microhei/wqy-microhei.ttc",
    "/usr/local/share/fonts/wqy-microhei.ttc",
    "wqy-microhei.ttc",
    // The last resort: has only Latin characters.
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
};
constexpr double slant = 0.2;

bool is_wide(char32_t character) { return character >= 0x2E80; }
// Characters that are never drawn: line breaks, joiners, marks that choose a variant.
bool is_unseen(char32_t c) {
	return c < ' ' || (c >= 0x200B && c <= 0x200F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}
FT_F26Dot6 fixed(double pixels) { return FT_F26Dot6(std::lround(pixels * 64)); }

GlyphImage painted(FT_Glyph glyph) {
	GlyphImage image;
	if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, false) != 0) return image;
	auto result = reinterpret_cast<FT_BitmapGlyph>(glyph);
	image.left = result->left;
	image.top = -result->top;
	image.width = int(result->bitmap.width);
	image.height = int(result->bitmap.rows);
	for (int y = 0; y < image.height; y++) {
		auto row = result->bitmap.buffer + std::ptrdiff_t(y) * result->bitmap.pitch;
		image.pixels.insert(image.pixels.end(), row, row + image.width);
	}
	FT_Done_Glyph(glyph);
	return image;
}

// Draws an empty box, which replaces a character that the font does not have.
GlyphImage box(const GlyphShape& shape, double advance) {
	double border = std::max(1.0, shape.size / 16) + shape.grown, outer = shape.outline + shape.grown;
	auto edge = [&](double share) { return int(std::lround(share * shape.size)); };
	int grow = int(std::lround(outer)), line = std::max(1, int(std::lround(border)));
	GlyphImage image;
	image.left = edge(advance * 0.1) - grow;
	image.top = -edge(0.75) - grow;
	image.width = edge(advance * 0.8) + 2 * grow;
	image.height = edge(0.75) + 2 * grow;
	image.pixels.assign(std::size_t(image.width) * image.height, 255);
	int hole = line + 2 * int(std::lround(shape.outline));
	for (int y = hole; y < image.height - hole && !shape.filled; y++)
		for (int x = hole; x < image.width - hole; x++) image.pixels[std::size_t(y) * image.width + x] = 0;
	return image;
}

// Clears those pixels of an outline that the letter covers: otherwise the outline would be seen through the letter when
// a text fades out. Pixels at the letter's edge are kept, since letter and outline are mixed there.
void hollow(GlyphImage& outline, const GlyphImage& inside) {
	for (int y = 1; y + 1 < inside.height; y++)
		for (int x = 1; x + 1 < inside.width; x++) {
			bool solid = true;
			for (int i = 0; i < 9 && solid; i++)
				solid = inside.pixels[std::size_t(y + i / 3 - 1) * inside.width + x + i % 3 - 1] == 255;
			auto pixel = outline.at(x + inside.left - outline.left, y + inside.top - outline.top);
			if (solid && pixel) *pixel = 0;
		}
}
}

std::uint8_t* GlyphImage::at(int x, int y) {
	return x >= 0 && y >= 0 && x < width && y < height ? &pixels[std::size_t(y) * width + x] : nullptr;
}

void GlyphImage::lay(const GlyphImage& other) {
	for (int y = 0; y < other.height; y++)
		for (int x = 0; x < other.width; x++)
			if (auto pixel = at(x + other.left - left, y + other.top - top))
				*pixel = std::max(*pixel, other.pixels[std::size_t(y) * other.width + x]);
}

struct Font::Library {
	FT_Library library = nullptr;
	FT_Face face = nullptr;
	FT_Stroker stroker = nullptr;

	~Library() {
		if (stroker) FT_Stroker_Done(stroker);
		if (face) FT_Done_Face(face);
		if (library) FT_Done_FreeType(library);
	}
};

Font::Font(std::span<const char* const> places) : _library(std::make_unique<Library>()) {
	_latin.fill(-1);
	if (FT_Init_FreeType(&_library->library) != 0) return;
	FT_Stroker_New(_library->library, &_library->stroker);
	std::string_view wanted = places.empty() ? "" : places.front();
	wanted.remove_prefix(wanted.rfind('/') + 1);
	for (const char* place : places) {
		if (FT_New_Face(_library->library, place, 0, &_library->face) != 0) continue;
		if (!std::string_view(place).ends_with(wanted))
			log_warning("The font %s is missing, %s stands in for it. Its Debian package is fonts-wqy-microhei.",
			            wanted.data(), place);
		return;
	}
	log_warning("The font %s is missing: texts are shown as boxes. Its Debian package is fonts-wqy-microhei.",
	            wanted.data());
}

Font::~Font() = default;

Font& Font::main() {
	// Never freed: static objects that are destroyed at the end of the process may still use the font.
	static Font& font = *new Font(known_places);
	return font;
}

std::uint32_t Font::index(char32_t character) const {
	return _library->face ? FT_Get_Char_Index(_library->face, character) : 0;
}

double Font::advance(char32_t character) {
	float& known = character < _latin.size() ? _latin[character] : _others.try_emplace(character, -1.f).first->second;
	if (known >= 0) return known;
	FT_Face face = _library->face;
	std::uint32_t glyph = index(character);
	if (is_unseen(character))
		known = 0;
	else if (glyph && FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) == 0)
		known = float(face->glyph->metrics.horiAdvance) / face->units_per_EM;
	else
		known = is_wide(character) ? 1 : 0.55f;
	return known;
}

GlyphImage Font::glyph(const GlyphShape& shape) {
	std::uint32_t number = index(shape.character);
	FT_Face face = _library->face;
	if (shape.character == ' ' || shape.character == U'　' || is_unseen(shape.character)) return {};
	if (!number) return box(shape, advance(shape.character));
	FT_Glyph letter = nullptr;
	if (FT_Set_Char_Size(face, fixed(shape.size), 0, 72, 72) != 0 ||
	    FT_Load_Glyph(face, number, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 ||
	    FT_Get_Glyph(face->glyph, &letter) != 0)
		return {};
	if (shape.italic) {
		FT_Matrix matrix{0x10000, FT_Fixed(slant * 0x10000), 0, 0x10000};
		FT_Glyph_Transform(letter, &matrix, nullptr);
	}
	FT_Vector shift{fixed(shape.shift), 0};
	FT_Glyph_Transform(letter, nullptr, &shift);
	GlyphImage image = widened(letter, shape.grown + shape.outline);
	if (shape.outline > 0 && !shape.filled) hollow(image, widened(letter, shape.grown));
	FT_Done_Glyph(letter);
	return image;
}

// Draws a letter whose strokes are widened at each side. `by` is the additional width. The stroker's outer border gives
// the finest shape, but leaves holes in narrow places and in letters whose contours have the wrong direction. So the
// whole stroke and the letter itself are drawn over it.
GlyphImage Font::widened(FT_GlyphRec_* letter, double by) const {
	GlyphImage inside = painted(letter);
	if (by <= 0 || !_library->stroker) return inside;
	FT_Stroker_Set(_library->stroker, fixed(by), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
	FT_Glyph line = letter, edge = letter;
	if (FT_Glyph_Stroke(&line, _library->stroker, false) != 0) return inside;
	GlyphImage image = painted(line);
	FT_Done_Glyph(line);
	image.lay(inside);
	if (FT_Glyph_StrokeBorder(&edge, _library->stroker, false, false) == 0) {
		image.lay(painted(edge));
		FT_Done_Glyph(edge);
	}
	return image;
}
