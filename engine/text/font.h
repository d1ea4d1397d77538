#pragma once
#include "engine/std.h"

struct FT_GlyphRec_;

// How a glyph is to be made. Lengths are pixels of the window.
struct GlyphShape {
	char32_t character = 0;
	double size = 16;
	double grown = 0;    // strokes are this much wider at each side
	double outline = 0;  // width of a border around the strokes; above 0, only the border is made
	bool filled = false; // makes the border together with the strokes inside
	bool italic = false;
	double shift = 0; // to the right, less than a pixel
};

// Opacities, row by row.
struct GlyphImage {
	int left = 0, top = 0; // place of its upper left corner, from the pen's place on the baseline; up is negative
	int width = 0, height = 0;
	std::vector<std::uint8_t> pixels;

	std::uint8_t* at(int x, int y); // null outside
	// Adds another image. Parts outside of this one's box are lost.
	void lay(const GlyphImage& other);
};

// The game's font, Chinese and Latin in one file. Where it is not installed, another font or plain boxes stand in, and
// the log says so once.
class Font {
public:
	// `places` are paths of font files, the preferred one first. The first that can be opened is used; the log warns
	// when it is another font than the preferred one.
	explicit Font(std::span<const char* const> places);
	~Font();
	Font(const Font&) = delete;
	Font& operator=(const Font&) = delete;
	// Loaded when it is first asked for. All trees of the process may share it, since it never changes.
	static Font& main();

	// Shares of the font size. `middle` is the height of a line's middle above the baseline.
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
