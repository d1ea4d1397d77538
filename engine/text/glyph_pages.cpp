#include "engine/text/glyph_pages.h"

namespace {
constexpr int page_side = 1024;
// The usual limit for the number of pages. If a new page would exceed the limit, the pages that were not used for the
// longest time are deleted first. Pages that the current frame uses are always kept. Most of the deleted pages contain
// glyphs for an earlier window size.
constexpr std::size_t enough_pages = 12;

std::uint64_t key_of(const GlyphShape& shape) {
	auto bits = [](double pixels, int count) {
		return std::uint64_t(std::clamp(std::lround(pixels * 64), 0l, (1l << count) - 1));
	};
	return std::uint64_t(shape.character) | bits(shape.size, 16) << 21 | bits(shape.grown, 11) << 37 |
	       bits(shape.outline, 12) << 48 | std::uint64_t(shape.filled) << 60 | std::uint64_t(shape.italic) << 61 |
	       std::uint64_t(shape.shift * 4) << 62;
}
}

GlyphPages& GlyphPages::shared() {
	// Never freed, like the font.
	static GlyphPages& pages = *new GlyphPages;
	return pages;
}

const GlyphPages::Baked& GlyphPages::find(const GlyphShape& shape, std::uint64_t frame) {
	std::uint64_t key = key_of(shape);
	auto found = _glyphs.find(key);
	// Call bake() before adding to the table: it may delete pages and remove their glyphs from the table.
	if (found == _glyphs.end()) {
		Baked baked = bake(shape, frame);
		found = _glyphs.emplace(key, baked).first;
	}
	if (Page* page = found->second.page) page->used = frame;
	return found->second;
}

GlyphPages::Baked GlyphPages::bake(const GlyphShape& shape, std::uint64_t frame) {
	GlyphImage glyph = Font::main().glyph(shape);
	_made++;
	if (glyph.pixels.empty()) return {};
	Image image(glyph.width + 2, glyph.height + 2, {255, 255, 255, 0});
	for (int y = 0; y < glyph.height; y++)
		for (int x = 0; x < glyph.width; x++)
			image.put(x + 1, y + 1, {255, 255, 255, glyph.pixels[std::size_t(y) * glyph.width + x]});
	auto [page, box] = room_for(image.width(), image.height(), frame);
	page->texture.edit().update(box.x, box.y, image);
	return {page, box, glyph.left - 1, glyph.top - 1};
}

// Finds free space for a glyph on the page. Glyphs of similar height share a row.
std::optional<Box> GlyphPages::Page::take(int width, int height) {
	constexpr int step = 8;
	int side = texture->width(), rounded = (height + step - 1) / step * step;
	for (Row& row : rows)
		if (row.height == rounded && row.x + width <= side)
			return Box{std::exchange(row.x, row.x + width), row.y, width, height};
	int y = rows.empty() ? 0 : rows.back().y + rows.back().height;
	if (width > side || y + height > side) return {};
	rows.push_back({y, rounded, width});
	return Box{0, y, width, height};
}

std::pair<GlyphPages::Page*, Box> GlyphPages::room_for(int width, int height, std::uint64_t frame) {
	for (auto& page : _pages)
		if (auto box = page->take(width, height)) return {page.get(), *box};
	give_up_pages(frame);
	Page& page = *_pages.emplace_back(std::make_unique<Page>());
	int side = std::max({page_side, width, height});
	page.texture = make_resource<Texture>(side, side);
	// Linear filtering, for texts that are rotated or scaled. Other texts lie on whole pixels and stay sharp.
	page.texture.edit().smooth = true;
	page.used = frame;
	return {&page, *page.take(width, height)};
}

void GlyphPages::give_up_pages(std::uint64_t frame) {
	while (_pages.size() >= enough_pages) {
		auto oldest = std::ranges::min_element(_pages, {}, [](auto& page) { return page->used; });
		// Keep pages that this frame has used: they are needed until the frame is on the screen.
		if ((*oldest)->used >= frame) return;
		std::erase_if(_glyphs, [&](auto& entry) { return entry.second.page == oldest->get(); });
		_pages.erase(oldest);
		_generation++;
	}
}
