#pragma once
#include "engine/ui/look.h"

// Where a text stands in a higher rectangle. Auto: one line in the middle, wrapped text at the top.
enum class Level : std::uint8_t { Auto, Top, Middle, Bottom };
ENUM_NAMES(Level, Auto, Top, Middle, Bottom)

// A text. It is as large as it has to be; with `wrap` it takes the width that it is given and as many lines as it
// needs, with `lines` at most so many, the last one cut.
class Label : public Control {
public:
	const std::string& text() const { return _text; }
	void set_text(std::string text);
	// Is [b]…[/b] read as markup? See engine/text/markup.h.
	bool markup() const { return _markup; }
	void set_markup(bool on) { change(_markup, on); }
	// Tags of the game's own that it knows.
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
	// Single values in place of the look's.
	std::optional<Color> color() const { return _color; }
	void set_color(std::optional<Color> color) { change(_color, color); }
	std::optional<double> font_size() const { return _font_size; }
	void set_font_size(std::optional<double> size) { change(_font_size, size); }
	std::optional<double> outline() const { return _outline; }
	void set_outline(std::optional<double> width) { change(_outline, width); }

	// How many characters are shown, for texts that are typed out; all of them at −1. They take their room in any case.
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
	bool fits_in() const { return _wrap || _lines > 0; } // into the width that it is given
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
