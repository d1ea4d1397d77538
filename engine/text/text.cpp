#include "engine/text/text.h"
#include "engine/text/font.h"

DEFINE_FIELDS(TextStyle, field_range("size", 1, 300), field_range("bold", 0, 4), field_range("highlight_share", 0, 1),
              field_range("outline", 0, 20))

namespace {
constexpr char32_t ellipsis = U'…', arrow = U'→';

bool is_one_of(std::u32string_view characters, char32_t c) { return characters.find(c) != characters.npos; }
bool is_blank(char32_t c) { return c == ' ' || c == '\n' || c == U'　'; }
// Letters, digits and punctuation of languages that put blanks between words. Lines may not break between two of them.
bool in_word(char32_t c) { return c > ' ' && c < 0x2000; }
bool closes(char32_t c) { return is_one_of(U"，。、；：！？）》」』】〕〉”’…—·％,.;:!?)]}%", c); }
bool opens(char32_t c) { return is_one_of(U"（《「『【〔〈“‘([{", c); }
}

// Breaks a text into lines and gives each character its place.
class TextLines {
public:
	explicit TextLines(TextLayout& layout)
	    : _layout(layout), _text(layout._text), _characters(_text.characters), _places(layout._places) {}

	void lay_out() {
		measure();
		int most = _layout._room.lines, count = int(_characters.size()), first = 0;
		bool goes_on = true;
		while (goes_on) {
			int end = end_of_line(first, _layout._room.width);
			goes_on = end < count || (end > first && _characters[std::size_t(end) - 1] == '\n');
			if (goes_on && most > 0 && int(_layout._lines.size()) + 1 == most) {
				end = cut(first);
				goes_on = false;
			}
			add_line(first, end);
			first = end;
		}
		align();
	}

private:
	void measure() {
		Font& font = Font::main();
		double size = _layout._style.size;
		_places.resize(_characters.size());
		std::size_t i = 0;
		for (auto& stretch : _text.stretches)
			for (; i < stretch.end; i++)
				_places[i].width =
				    float(stretch.picture ? stretch.picture_size.x : font.advance(_characters[i]) * size);
	}

	const MarkedText::Stretch& stretch_at(int index) const {
		return *std::ranges::upper_bound(_text.stretches, std::uint32_t(index), {}, &MarkedText::Stretch::end);
	}

	// The index of the character with which the next line begins.
	int end_of_line(int first, double width) const {
		double x = 0;
		int count = int(_characters.size());
		if (first == count) return count;
		auto stretch = &stretch_at(first);
		bool centered = stretch->centered;
		for (int i = first; i < count; i++) {
			while (std::uint32_t(i) >= stretch->end) stretch++;
			char32_t c = _characters[std::size_t(i)];
			if (stretch->centered != centered) return i;
			if (c == '\n') return i + 1;
			x += _places[std::size_t(i)].width;
			// Break only before visible characters: blanks may lie beyond the line's end.
			if (width > 0 && x > width + 0.01 && i > first && !is_blank(c)) return last_break(first, i);
		}
		return count;
	}

	// Breaks a number off its name only if both don't fit into one line, or if the lines are limited and every place
	// counts.
	int last_break(int first, int overflowing) const {
		for (bool whole_values : {_layout._room.lines == 0, false})
			for (int i = overflowing; i > first; i--)
				if (may_begin_line(i) && !(whole_values && in_value(i))) return i;
		return overflowing;
	}

	bool may_begin_line(int index) const {
		char32_t before = _characters[std::size_t(index) - 1], c = _characters[std::size_t(index)];
		return !is_blank(c) && !closes(c) && !opens(before) && !(in_word(before) && in_word(c)) && !at_arrow(index);
	}
	// Whether a line that begins here would part a number with a sign from its name, as in 防御+2, or leave it only the
	// name's last character. A short name stays whole.
	bool in_value(int index) const {
		auto ends = [this](int i) {
			return i < 0 || is_blank(_characters[std::size_t(i)]) || closes(_characters[std::size_t(i)]);
		};
		auto has_sign = [this](int i) {
			return i + 1 < int(_characters.size()) && is_one_of(U"+-", _characters[std::size_t(i)]) &&
			       is_one_of(U"0123456789", _characters[std::size_t(i) + 1]);
		};
		if (ends(index - 1)) return false;
		return has_sign(index) || has_sign(index + 1) || (has_sign(index + 2) && ends(index - 2));
	}
	// Whether this place belongs to an arrow, as in "3 → 6". Lines do not break there.
	bool at_arrow(int index) const {
		if (_characters[std::size_t(index)] == arrow) return true;
		do index--;
		while (index > 0 && _characters[std::size_t(index)] == ' ');
		return _characters[std::size_t(index)] == arrow;
	}

	// Cuts the text in the line that begins at `first`, and adds an ellipsis that still fits into this line. Returns
	// the new end of the text.
	int cut(int first) {
		int end = end_of_line(first, 0);
		double width = _layout._room.width, dots = Font::main().advance(ellipsis) * _layout._style.size, x = dots;
		for (int i = first; i < end; i++) x += _places[std::size_t(i)].width;
		auto last = [&] { return std::size_t(end) - 1; };
		while (end > first && ((width > 0 && x > width + 0.01) || is_blank(_characters[last()])))
			x -= _places[last()].width, end--;
		_characters.resize(std::size_t(end));
		_characters += ellipsis;
		_places.resize(std::size_t(end) + 1);
		_places.back().width = float(dots);
		_layout._cut = true;

		// The ellipsis takes the look of the character before it, but not its picture.
		auto kept = std::uint32_t(end);
		auto& stretches = _text.stretches;
		auto last_one = std::size_t(&stretch_at(std::max(end - 1, 0)) - stretches.data());
		auto look = stretches[last_one];
		look.picture = {};
		look.end = kept + 1;
		stretches.resize(last_one + 1);
		if (kept > 0)
			stretches.back().end = kept;
		else
			stretches.pop_back();
		stretches.push_back(look);
		std::erase_if(_text.tags, [&](auto& tag) { return tag.first >= kept; });
		for (auto& tag : _text.tags) tag.end = std::min(tag.end, kept);
		return end + 1;
	}

	void add_line(int first, int end) {
		auto& lines = _layout._lines;
		const TextStyle& style = _layout._style;
		TextLayout::Line line{first, end};
		if (!lines.empty()) line.y = lines.back().y + lines.back().height + style.line_spacing;
		line.height = std::ceil(Font::line_height * style.size);
		double x = 0;
		for (int i = first; i < end; i++) {
			auto& place = _places[std::size_t(i)];
			place.x = float(x);
			place.line = std::uint32_t(lines.size());
			x += place.width;
			if (!is_blank(_characters[std::size_t(i)])) line.width = x;
			if (_characters[std::size_t(i)] == MarkedText::picture)
				line.height = std::max(line.height, stretch_at(i).picture_size.y);
		}
		_layout._width = std::max(_layout._width, line.width);
		lines.push_back(line);
	}

	void align() {
		_layout._size = {std::max(_layout._room.width, _layout._width),
		                 _layout._lines.back().y + _layout._lines.back().height};
		for (auto& line : _layout._lines) {
			bool centered = line.end > line.first && stretch_at(line.first).centered;
			auto align = centered ? TextAlign::Center : _layout._room.align;
			double left_over = _layout._size.x - line.width;
			if (align == TextAlign::Center) line.x = left_over / 2;
			if (align == TextAlign::Right) line.x = left_over;
			for (int i = line.first; i < line.end; i++) _places[std::size_t(i)].x += float(line.x);
		}
	}

	TextLayout& _layout;
	MarkedText& _text;
	std::u32string& _characters;
	std::vector<TextLayout::Place>& _places;
};

TextLayout::TextLayout(std::string_view text, const TextStyle& style, const TextRoom& room)
    : TextLayout(MarkedText::plain(text), style, room) {}

TextLayout::TextLayout(MarkedText text, const TextStyle& style, const TextRoom& room)
    : _text(std::move(text)), _style(style), _room(room) {
	place_characters();
}

void TextLayout::set(std::string_view text, const TextStyle& style) {
	_text.set_plain(text);
	_style = style;
	_lines.clear();
	_width = 0;
	_cut = false;
	_version++;
	place_characters();
}

void TextLayout::place_characters() {
	TextLines(*this).lay_out();
	_has_pictures = _text.characters.find(MarkedText::picture) != _text.characters.npos;
}

TextLayout::~TextLayout() = default;

Rect TextLayout::drawn_area() const {
	// Letters may reach a little beyond their line, especially slanted ones.
	Rect text = Rect{{}, _size}.grown(_style.outline + _style.bold + _style.size / 4);
	return text.merged({text.position + _style.shadow, text.size});
}

Rect TextLayout::character_rect(int index) const {
	index = std::clamp(index, 0, character_count());
	auto rect = [&](const Line& line, double x, double width) { return Rect{{x, line.y}, {width, line.height}}; };
	if (index < character_count()) {
		const Place& place = _places[std::size_t(index)];
		return rect(_lines[place.line], place.x, place.width);
	}
	const Line& line = _lines.back();
	if (line.first == line.end) return rect(line, line.x, 0);
	const Place& last = _places.back();
	return rect(line, last.x + last.width, 0);
}

int TextLayout::place_at(Vec2 point) const {
	auto line = std::ranges::find_if(
	    _lines, [&](const Line& line) { return point.y < line.y + line.height + _style.line_spacing; });
	if (line == _lines.end()) line--;
	// End before the last blank of a wrapped line: a caret after this blank would stand in the next line.
	int end = line->end;
	if (line + 1 != _lines.end() && end > line->first && is_blank(_text.characters[std::size_t(end) - 1])) end--;
	for (int i = line->first; i < end; i++) {
		const Place& place = _places[std::size_t(i)];
		if (point.x < place.x + place.width / 2) return i;
	}
	return end;
}
