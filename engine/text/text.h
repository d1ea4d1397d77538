#pragma once
#include "engine/core/fields.h"
#include "engine/text/markup.h"

class Canvas;

// How a text looks. The theme in the data defines named styles. All lengths are in design pixels.
struct TextStyle {
	static constexpr double emboldened = 1.0 / 3;
	static constexpr Color ink = Color::hex(0x120f24);

	double size = 16;
	double bold = 0; // strokes are made wider by this length at each side; titles, numbers and buttons use `emboldened`
	bool italic = false;
	Color color;
	// A second colour for the upper part of the letters, used for big numbers. `highlight_share` is the height of this
	// part as a share of the line's height. A transparent colour means no highlight.
	Color highlight{1, 1, 1, 0};
	double highlight_share = 0.5;
	double outline = 0; // width of the outline; 0: none
	Color outline_color = ink;
	Vec2 shadow; // how far the shadow is moved; [0, 0]: none
	Color shadow_color = ink;
	double line_spacing = 0; // added to the usual height of a line

	STRUCT_FIELDS(TextStyle, size, bold, italic, color, highlight, highlight_share, outline, outline_color, shadow,
	              shadow_color, line_spacing)
};

enum class TextAlign : std::uint8_t { Left, Center, Right };
ENUM_NAMES(TextAlign, Left, Center, Right)

// The room in which a text is laid out.
struct TextRoom {
	double width = 0; // 0: lines end only at line breaks
	int lines = 0;    // the most lines; a longer text is cut and ends with an ellipsis; 0: no limit
	TextAlign align = TextAlign::Left;

	bool operator==(const TextRoom&) const = default;
};

// A text with the place of each of its characters. Making and measuring a layout needs no renderer: the images of its
// glyphs are made at the first drawing. Indices count characters; a line break or a picture counts as one character.
class TextLayout {
public:
	static constexpr int all = std::numeric_limits<int>::max();

	struct Line {
		int first = 0, end = 0; // indices of characters; blanks at the end belong to the line, but not to its width
		double x = 0, y = 0, width = 0, height = 0;
	};

	TextLayout(std::string_view text, const TextStyle& style, const TextRoom& room = {});
	TextLayout(MarkedText text, const TextStyle& style, const TextRoom& room = {});
	~TextLayout();
	TextLayout(const TextLayout&) = delete;
	TextLayout& operator=(const TextLayout&) = delete;
	// Replaces the text and reuses the memory. For a text that changes often; layouts from lay_out() are shared and
	// cannot be changed.
	void set(std::string_view text, const TextStyle& style);

	// The size of all lines together, at least as wide as the room. Does not include outline and shadow; drawn_area()
	// does.
	Vec2 size() const { return _size; }
	// The width of the longest line.
	double width() const { return _width; }
	Rect drawn_area() const;
	std::span<const Line> lines() const { return _lines; }
	int character_count() const { return int(_text.characters.size()); }
	// Whether the text was too long and was cut. It then ends with an ellipsis.
	bool cut() const { return _cut; }
	// The box of a character, as high as its line. The index character_count() gives the place after the last
	// character.
	Rect character_rect(int index) const;
	// The place between two characters that is nearest to a point: 0 is before the first character, character_count()
	// after the last.
	int place_at(Vec2 point) const;

	// Draws the first `visible` characters. Repeated drawings allocate no memory.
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
	// One drawing for each resolution in which the text was drawn recently.
	mutable std::vector<std::shared_ptr<Drawing>> _drawings;
};

// Returns a layout from a cache, so the same text in the same style and room is laid out only once. If you draw a text
// in every frame, keep the returned pointer instead of calling this again.
std::shared_ptr<const TextLayout> lay_out(std::string_view text, const TextStyle& style, const TextRoom& room = {});
