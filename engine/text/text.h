#pragma once
#include "engine/core/fields.h"
#include "engine/text/markup.h"

class Canvas;

// How a text looks; the theme in the data holds these by name. All measures are design pixels.
struct TextStyle {
	static constexpr double emboldened = 1.0 / 3;
	static constexpr Color ink = Color::hex(0x120f24);

	double size = 16;
	double bold = 0; // strokes grow by this much at each side; `emboldened` for titles, numbers and buttons
	bool italic = false;
	Color color;
	// Big numbers have a lighter upper part. A clear colour means none, a share of 1 the whole line.
	Color highlight{1, 1, 1, 0};
	double highlight_share = 0.5;
	double outline = 0; // its width
	Color outline_color = ink;
	Vec2 shadow; // how far it is moved; none at [0, 0]
	Color shadow_color = ink;
	double line_spacing = 0; // beside the room that a line takes anyway

	STRUCT_FIELDS(TextStyle, size, bold, italic, color, highlight, highlight_share, outline, outline_color, shadow,
	              shadow_color, line_spacing)
};

enum class TextAlign : std::uint8_t { Left, Center, Right };
ENUM_NAMES(TextAlign, Left, Center, Right)

// What a text is laid out in.
struct TextRoom {
	double width = 0; // 0: lines end only where the text says so
	int lines = 0;    // at most this many, the last one cut with an ellipsis; 0: as many as it takes
	TextAlign align = TextAlign::Left;

	bool operator==(const TextRoom&) const = default;
};

// A text with the place of each of its characters. It needs no renderer and knows nothing of the window: glyphs are
// made when it is first drawn, in the resolution that is then wanted.
// Indices count characters; a line break is one, and so is a picture.
class TextLayout {
public:
	static constexpr int all = std::numeric_limits<int>::max();

	struct Line {
		int first = 0, end = 0; // characters; blanks at the end belong to it, but not to its width
		double x = 0, y = 0, width = 0, height = 0;
	};

	TextLayout(std::string_view text, const TextStyle& style, const TextRoom& room = {});
	TextLayout(MarkedText text, const TextStyle& style, const TextRoom& room = {});
	~TextLayout();
	TextLayout(const TextLayout&) = delete;
	TextLayout& operator=(const TextLayout&) = delete;
	// For who has one of his own whose text changes often: the new one is laid out in the memory of the old.
	void set(std::string_view text, const TextStyle& style);

	// The box of its lines, at least as wide as the room. An outline and a shadow lie outside; drawn_area() holds them
	// too.
	Vec2 size() const { return _size; }
	// The longest line.
	double width() const { return _width; }
	Rect drawn_area() const;
	std::span<const Line> lines() const { return _lines; }
	int character_count() const { return int(_text.characters.size()); }
	// Not all of the text has found room: what did and the ellipsis are what it now consists of.
	bool cut() const { return _cut; }
	// The box of a character, as high as its line. The one after the last is where the next would go.
	Rect character_rect(int index) const;
	// The place between two characters that is nearest to a point: from 0, before the first, to their count.
	int place_at(Vec2 point) const;

	// Only the first `visible` characters are drawn. The same text again costs no new glyphs and no allocation.
	void draw(Canvas& canvas, Vec2 at = {}, const Color& tint = {}, int visible = all) const;

	const TextStyle& style() const { return _style; }
	const TextRoom& room() const { return _room; }
	const MarkedText& text() const { return _text; }

private:
	friend class TextLines;
	struct Place {
		float x = 0, width = 0;
		std::uint32_t line = 0;
	};
	struct Drawing;
	void place_characters();
	Drawing& drawing(double detail, std::uint64_t frame) const;
	void draw_changed(Canvas& canvas, Drawing& drawing, int visible) const;
	void draw_pictures(Canvas& canvas, const Drawing& drawing, int visible) const;

	MarkedText _text;
	TextStyle _style;
	TextRoom _room;
	std::vector<Place> _places;
	std::vector<Line> _lines;
	Vec2 _size;
	double _width = 0;
	bool _cut = false, _has_pictures = false;
	int _version = 0; // changes with the text
	// One for each resolution in which it was lately drawn.
	mutable std::vector<std::shared_ptr<Drawing>> _drawings;
};

// The same text in the same style and room is laid out once, also for measuring. Keep the answer to draw it every
// frame.
std::shared_ptr<const TextLayout> lay_out(std::string_view text, const TextStyle& style, const TextRoom& room = {});
