#pragma once
#include "engine/draw/texture.h"
#include "engine/text/font.h"

// Stores the images of glyphs in textures, the pages. New glyphs are added when a text first needs them. Glyphs are
// white and get their colour when they are drawn, so each is stored only once for all colours.
class GlyphPages {
public:
	struct Page {
		struct Row {
			int y, height, x; // x: where the row's free part begins
		};
		Res<Texture> texture;
		std::vector<Row> rows;
		std::uint64_t used = 0; // number of the last frame that used the page

		std::optional<Box> take(int width, int height);
	};
	struct Baked {
		Page* page = nullptr;  // null for a character without pixels
		Box box;               // the glyph's place on the page, with a clear edge of one pixel
		int left = 0, top = 0; // the box's upper left corner relative to the pen on the baseline
	};

	static GlyphPages& shared();
	const Baked& find(const GlyphShape& shape, std::uint64_t frame);
	// Changes when pages are deleted. Results of earlier find() calls are then no longer valid.
	std::uint64_t generation() const { return _generation; }
	int glyphs_made() const { return _made; }
	const std::vector<std::unique_ptr<Page>>& pages() const { return _pages; }

private:
	Baked bake(const GlyphShape& shape, std::uint64_t frame);
	std::pair<Page*, Box> room_for(int width, int height, std::uint64_t frame);
	void give_up_pages(std::uint64_t frame);

	std::unordered_map<std::uint64_t, Baked> _glyphs;
	std::vector<std::unique_ptr<Page>> _pages;
	std::uint64_t _generation = 0;
	int _made = 0;
};
