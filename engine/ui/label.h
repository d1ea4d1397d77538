#pragma once
#include "engine/ui/look.h"

// The vertical place of a text in a label that is higher than the text. Auto: a single line in the middle, wrapped text
// at the top.
enum class Level : std::uint8_t { Auto, Top, Middle, Bottom };
ENUM_NAMES(Level, Auto, Top, Middle, Bottom)

// Shows a text. By default the label is as large as the text. With `wrap`, the text is broken into lines that fit into
// the label's width. `lines` limits the number of lines; a longer text is cut.
class Label : public Control {
public:
	const std::string& text() const { return _text; }
	void set_text(std::string text);
	// Whether tags such as [b]…[/b] are read. See engine/text/markup.h.
	bool markup() const { return _markup; }
	void set_markup(bool on) { change(_markup, on); }
	// The game's own tags that the markup of this label may use.
	const TextEffects& effects() const { return _effects; }
	void set_effects(TextEffects effects) { change(_effects, std::move(effects)); }

	bool wrap() const { return _wrap; }
	void set_wrap(bool on) { change(_wrap, on); }
	int lines() const { return _lines; }
	void set_lines(int most) { change(_lines, most); }
	TextAlign align() const { return _align; }
	void set_align(TextAlign align) { change(_align, align); }
	Level level = Level::Auto;

	const Res<TextLook>& look() const { return _look; }
	void set_look(Res<TextLook> look) { change(_look, std::move(look)); }
	// These values, if set, replace those of the look.
	std::optional<Color> color() const { return _color; }
	void set_color(std::optional<Color> color) { change(_color, color); }
	std::optional<double> font_size() const { return _font_size; }
	void set_font_size(std::optional<double> size) { change(_font_size, size); }
	std::optional<double> outline() const { return _outline; }
	void set_outline(std::optional<double> width) { change(_outline, width); }

	// How many characters are shown; −1: all. For texts that appear letter by letter. The label's size does not depend
	// on this.
	int visible_characters = -1;
	int character_count() const { return layout().character_count(); }
	const TextLayout& layout() const;

	void draw(Canvas& canvas) override;
	FIELDS(Label, Control, level, visible_characters)

protected:
	Vec2 content_size() const override;
	void size_changed() override;
	void engine_enter() override;

private:
	template <class T> void change(T& field, T value) {
		if (field == value) return;
		field = std::move(value);
		text_changed();
	}
	void text_changed();
	bool fits_in() const { return _wrap || _lines > 0; } // whether the text must fit into the label's width
	bool one_line() const { return !_wrap && _lines <= 1; }
	double text_width() const;

	std::string _text;
	Res<TextLook> _look;
	std::optional<Color> _color;
	std::optional<double> _font_size, _outline;
	int _lines = 0;
	TextAlign _align = TextAlign::Left;
	bool _markup = false, _wrap = false;
	TextEffects _effects;
	mutable std::shared_ptr<const TextLayout> _layout;
	mutable double _laid_out_for = 0;
};
