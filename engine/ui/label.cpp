#include "engine/ui/label.h"
#include "engine/data/resources.h"
#include "engine/draw/canvas.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Label, field_property<&Label::text, &Label::set_text>("text"),
              field_property<&Label::markup, &Label::set_markup>("markup"),
              field_property<&Label::effects, &Label::set_effects>("effects"),
              field_property<&Label::wrap, &Label::set_wrap>("wrap"),
              field_property<&Label::lines, &Label::set_lines>("lines"),
              field_property<&Label::align, &Label::set_align>("align"),
              field_property<&Label::look, &Label::set_look>("look"),
              field_property<&Label::color, &Label::set_color>("color"),
              field_property<&Label::font_size, &Label::set_font_size>("font_size"),
              field_property<&Label::outline, &Label::set_outline>("outline"))

void Label::set_text(std::string text) { change(_text, std::move(text)); }

void Label::text_changed() {
	_layout = nullptr;
	needs_changed();
}

// Lay out the text again: the theme, and with it the font size, is available only inside a tree.
void Label::engine_enter() {
	text_changed();
	Control::engine_enter();
}

// The width into which a cut or wrapped text must fit; 0: no limit. Before the label has been placed, this is the width
// that was set for it.
double Label::text_width() const {
	if (!fits_in()) return 0;
	double given = given_size().x;
	return given > 0 ? given : std::max(place().size.x, minimum().x);
}

const TextLayout& Label::layout() const {
	double width = text_width();
	if (_layout && _laid_out_for == width) return *_layout;
	TextStyle style = look_or_usual(*this, _look, "主题/文字");
	if (_color) style.color = *_color;
	if (_font_size) style.size = *_font_size;
	if (_outline) style.outline = *_outline;
	TextRoom room{width, _lines, _align};
	if (!_markup)
		_layout = lay_out(_text, style, room);
	else {
		MarkupNames names{_effects, {}};
		if (in_tree()) names.pictures = [this](Id path) { return tree()->resources().load<Picture>(path); };
		_layout = std::make_shared<TextLayout>(MarkedText::read(_text, names), style, room);
	}
	_laid_out_for = width;
	return *_layout;
}

Vec2 Label::content_size() const {
	Vec2 size = layout().size();
	// A cut or wrapped text adapts to the label's width. So the text must not influence this width, or text and label
	// would change each other endlessly.
	return unless_given(fits_in() ? Vec2{0, size.y} : size);
}

void Label::size_changed() {
	if (text_width() != _laid_out_for) needs_changed();
}

void Label::draw(Canvas& canvas) {
	if (_text.empty()) return;
	const TextLayout& text = layout();
	Vec2 size = given_size(), left = size - text.size();
	double share = level == Level::Top || (level == Level::Auto && !one_line()) ? 0 : level == Level::Bottom ? 1 : 0.5;
	double across = text_width() > 0 || _align == TextAlign::Left ? 0
	                : _align == TextAlign::Right                  ? left.x
	                                                              : left.x / 2;
	text.draw(canvas, {across, left.y * share}, {}, visible_characters < 0 ? TextLayout::all : visible_characters);
}
