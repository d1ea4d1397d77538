#include "engine/draw/canvas.h"
#include "engine/text/glyph_pages.h"
#include "engine/text/text.h"

// The glyphs of a text for one resolution, ready to be drawn from the glyph pages. Shadows come first, then outlines,
// then letters, so that no letter is covered by the outline of the next one.
struct TextLayout::Drawing {
	struct Run {
		GlyphPages::Page* page;
		std::size_t first, count;
	};
	double detail = 1; // pixels for each design pixel
	std::uint64_t generation = 0;
	int version = -1; // version of the text that was drawn; −1: none yet
	std::vector<Glyph> glyphs;
	std::vector<int> characters; // for each glyph the index of its character
	std::vector<Run> runs;
	// The glyphs after the effects of the game's own tags have changed them. They are calculated again for each drawing
	// and are members only so that their memory is reused.
	std::vector<TaggedGlyph> tagged;
	std::vector<Glyph> changed;

	void clear() { glyphs.clear(), characters.clear(), runs.clear(); }
	void add(GlyphPages::Page* page, const Glyph& glyph, int character) {
		if (runs.empty() || runs.back().page != page) runs.push_back({page, glyphs.size(), 0});
		runs.back().count++;
		glyphs.push_back(glyph);
		characters.push_back(character);
	}
};

namespace {
// Finds the glyphs of a text and their places, on whole window pixels.
class TextPainter {
public:
	TextPainter(const TextLayout& layout, double detail, std::uint64_t frame)
	    : _layout(layout), _style(layout.style()), _detail(detail), _frame(frame) {}

	template <class Add> void paint(Add add) {
		bool has_shadow = _style.shadow != Vec2{} && _style.shadow_color.a > 0;
		bool has_outline = _style.outline > 0 && _style.outline_color.a > 0;
		if (has_shadow)
			each_character([&](GlyphShape shape, Vec2 pen, auto&, int i) {
				shape.filled = has_outline;
				shape.outline = has_outline ? _style.outline * _detail : 0;
				piece(shape, pen + rounded(_style.shadow), _style.shadow_color, i, add);
			});
		if (has_outline)
			each_character([&](GlyphShape shape, Vec2 pen, auto&, int i) {
				shape.outline = _style.outline * _detail;
				piece(shape, pen, _style.outline_color, i, add);
			});
		each_character([&](const GlyphShape& shape, Vec2 pen, const MarkedText::Stretch& stretch, int i) {
			if (stretch.color || _style.highlight.a <= 0)
				return piece(shape, pen, stretch.color.value_or(_style.color), i, add);
			auto& line = line_of(i);
			double edge = std::round((line.y + line.height * _style.highlight_share) * _detail);
			Color light = lerp(_style.color, _style.highlight.with_alpha(_style.color.a), _style.highlight.a);
			piece(shape, pen, light, i, add, -1e9, edge);
			piece(shape, pen, _style.color, i, add, edge, 1e9);
		});
	}

private:
	Vec2 rounded(Vec2 place) const { return {std::round(place.x * _detail), std::round(place.y * _detail)}; }
	const TextLayout::Line& line_of(int character) {
		while (character >= _layout.lines()[_line].end) _line++;
		return _layout.lines()[_line];
	}

	template <class Call> void each_character(Call call) {
		auto& text = _layout.text();
		int i = 0;
		_line = 0;
		for (auto& stretch : text.stretches)
			for (; std::uint32_t(i) < stretch.end; i++) {
				char32_t character = text.characters[std::size_t(i)];
				if (character <= ' ' || stretch.picture) continue;
				auto& line = line_of(i);
				GlyphShape shape;
				shape.character = character;
				shape.size = _style.size * _detail;
				shape.grown = (stretch.bold ? std::max(_style.bold, TextStyle::emboldened) : _style.bold) * _detail;
				shape.italic = stretch.italic || _style.italic;
				// Round the start of the line and the letter's distance from it separately, so that the gaps between
				// letters do not depend on the place of the line.
				Vec2 start{line.x, line.y + line.height / 2 + Font::middle * _style.size};
				double x = (_layout.character_rect(i).position.x - line.x) * _detail, whole = std::round(x);
				// On whole pixels, small Latin letters look unevenly spaced, so place them on quarter pixels.
				if (character < 0x2E80 && shape.size < 30) {
					x = std::round(x * 4) / 4, whole = std::floor(x);
					shape.shift = x - whole;
				}
				call(shape, rounded(start) + Vec2{whole, 0}, stretch, i);
			}
	}

	// Adds the part of a glyph between the heights `top` and `bottom`.
	template <class Add>
	void piece(const GlyphShape& shape, Vec2 pen, const Color& color, int character, Add& add, double top = -1e9,
	           double bottom = 1e9) {
		const GlyphPages::Baked& baked = GlyphPages::shared().find(shape, _frame);
		if (!baked.page) return;
		Vec2 place = pen + Vec2{double(baked.left), double(baked.top)};
		Rect whole{place, {double(baked.box.width), double(baked.box.height)}};
		Rect part = whole.intersection({{place.x, top}, {whole.size.x, bottom - top}});
		if (part.empty()) return;
		Rect from{Vec2{double(baked.box.x), double(baked.box.y)} + part.position - place, part.size};
		add(baked.page, Glyph{from, {part.position / _detail, part.size / _detail}, color}, character);
	}

	const TextLayout& _layout;
	const TextStyle& _style;
	double _detail;
	std::uint64_t _frame;
	std::size_t _line = 0;
};

// Returns the factor for the resolution of a scaled node's glyphs. It is a power of 2, so that a text that grows or
// shrinks does not need new glyphs in every frame.
double detail_for(double scale) { return std::exp2(std::clamp(std::ceil(std::log2(scale) - 0.2), -2.0, 2.0)); }
}

TextLayout::Drawing& TextLayout::drawing(double detail, std::uint64_t frame) const {
	GlyphPages& pages = GlyphPages::shared();
	constexpr std::size_t most = 3;
	auto known = std::ranges::find(_drawings, detail, [](auto& drawing) { return drawing->detail; });
	if (known == _drawings.end()) {
		if (_drawings.size() >= most) _drawings.erase(_drawings.begin());
		known = _drawings.insert(_drawings.end(), std::make_shared<Drawing>());
	}
	Drawing& drawing = **known;
	if (drawing.generation == pages.generation() && drawing.version == _version) return drawing;
	drawing.clear();
	drawing.detail = detail;
	TextPainter(*this, detail, frame).paint([&](auto page, const Glyph& glyph, int character) {
		drawing.add(page, glyph, character);
	});
	drawing.generation = pages.generation();
	drawing.version = _version;
	return drawing;
}

void TextLayout::draw(Canvas& canvas, Vec2 at, const Color& tint, int visible) const {
	const Transform& transform = canvas.transform();
	double scale = std::sqrt(std::abs(transform.determinant()));
	if (!(scale > 0) || visible <= 0) return;
	Drawing& drawing = this->drawing(canvas.window_scale() * detail_for(scale), canvas.frame());
	bool upright = transform.x.y == 0 && transform.y.x == 0;
	auto inner = canvas.moved({{1, 0}, {0, 1}, upright ? canvas.on_pixel(at) : at}, tint);
	for (auto& run : drawing.runs) run.page->used = canvas.frame();
	if (_text.tags.empty() && visible >= character_count()) {
		for (auto& run : drawing.runs)
			canvas.glyphs(*run.page->texture, {drawing.glyphs.data() + run.first, run.count});
	} else
		draw_changed(canvas, drawing, visible);
	if (_has_pictures) draw_pictures(canvas, drawing, visible);
}

void TextLayout::draw_changed(Canvas& canvas, Drawing& drawing, int visible) const {
	auto& tagged = drawing.tagged;
	tagged.assign(_text.tags.empty() ? 0 : _text.characters.size(), {});
	for (auto& tag : _text.tags)
		for (std::uint32_t i = tag.first; i < tag.end && int(i) < visible; i++) {
			tagged[i].index = int(i - tag.first);
			tagged[i].character = _text.characters[i];
			tagged[i].time = canvas.time();
			tag.effect->change(tagged[i], tag.parameters);
		}
	for (auto& run : drawing.runs) {
		drawing.changed.clear();
		for (std::size_t i = run.first; i < run.first + run.count; i++) {
			auto character = std::size_t(drawing.characters[i]);
			if (int(character) >= visible) continue;
			Glyph glyph = drawing.glyphs[i];
			if (!tagged.empty()) {
				const TaggedGlyph& change = tagged[character];
				if (!change.visible) continue;
				glyph.to.position +=
				    Vec2{std::round(change.offset.x * drawing.detail), std::round(change.offset.y * drawing.detail)} /
				    drawing.detail;
				glyph.color = glyph.color * change.tint;
			}
			drawing.changed.push_back(glyph);
		}
		canvas.glyphs(*run.page->texture, drawing.changed);
	}
}

void TextLayout::draw_pictures(Canvas& canvas, const Drawing& drawing, int visible) const {
	std::size_t i = 0;
	for (auto& stretch : _text.stretches)
		for (; i < stretch.end && int(i) < visible; i++) {
			if (!stretch.picture) continue;
			Rect line = character_rect(int(i));
			Rect to{{line.position.x, line.center().y - stretch.picture_size.y / 2}, stretch.picture_size};
			Color tint;
			if (!drawing.tagged.empty()) {
				const TaggedGlyph& change = drawing.tagged[i];
				if (!change.visible) continue;
				to.position += change.offset;
				tint = change.tint;
			}
			to.position = canvas.on_pixel(to.position);
			canvas.picture(*stretch.picture, to, tint);
		}
}
