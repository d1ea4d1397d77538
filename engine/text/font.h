#pragma once
#include "engine/std.h"

struct FT_GlyphRec_;

// Describes the glyph image to make. Lengths are in window pixels.
struct GlyphShape {
	char32_t character = 0;
	double size = 16;
	double grown = 0;    // strokes are made wider by this length at each side
	double outline = 0;  // width of a border around the strokes; if set, the image shows only the border
	bool filled = false; // for an outline: also fills the strokes inside the border
	bool italic = false;
	double shift = 0; // shift to the right by a part of a pixel
};

// A glyph as an image of opacities, row by row.
struct GlyphImage {
	int left = 0, top = 0; // the image's upper left corner relative to the pen on the baseline; negative is up
	int width = 0, height = 0;
	std::vector<std::uint8_t> pixels;

	std::uint8_t* at(int x, int y); // null outside of the image
	// Adds another image. Parts outside of this image are cut off.
	void lay(const GlyphImage& other);
};

// The game's font, Chinese and Latin in one file. If it is not installed, another font or plain boxes are used, and a
// warning is logged once.
class Font {
public:
	// `places` are paths of font files, the preferred one first. Opens the first one that exists, and logs a warning if
	// this is not the preferred font.
	explicit Font(std::span<const char* const> places);
	~Font();
	Font(const Font&) = delete;
	Font& operator=(const Font&) = delete;
	// The font that all trees share. The first call loads it.
	static Font& main();

	// As factors of the font size: the height of a line, and the height of its middle above the baseline.
	static constexpr double line_height = 1.17, middle = 0.38;
	double advance(char32_t character);
	GlyphImage glyph(const GlyphShape& shape);

private:
	std::uint32_t index(char32_t character) const;
	GlyphImage widened(FT_GlyphRec_* letter, double by) const;
	struct Library;
	std::unique_ptr<Library> _library;
	std::array<float, 128> _latin;
	std::unordered_map<char32_t, float> _others;
};
