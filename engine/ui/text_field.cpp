/*
 * Text and number entry by keyboard and pointer. In TextField, typed text passes through write()
 * and replace(), which change the text, place the caret and then emit `changed`; the layout is
 * dropped on a change and built again when drawing or a click needs it. NumberField collects typed
 * characters apart from its value and applies them when it loses the focus, while its two side
 * buttons step the value, repeatedly if held. Both share the helpers for frame and text style.
 */
#include "engine/ui/text_field.h"
#include "engine/draw/canvas.h"
#include "engine/system/clock.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(TextField, field_property<&TextField::text, &TextField::set_text>("text"),
              field_property<&TextField::look, &TextField::set_look>("look"))
DEFINE_FIELDS(NumberField, field_property<&NumberField::look, &NumberField::set_look>("look"))

namespace {
constexpr std::int64_t blink = 500; // milliseconds
constexpr std::int64_t first_repeat = 400, next_repeat = 80;
constexpr Vec2 usual_size{160, 40};

void draw_frame(Canvas& canvas, const FieldLook& look, Vec2 size, bool focused) {
	// Without a picture for the focused state, the normal frame stays.
	auto& frame = focused && look.focused ? look.focused : look.frame;
	if (frame)
		frame->draw(canvas, {{}, size});
	else
		canvas.rectangle({{}, size}, Color::hex(0x17132b));
}

TextStyle text_style(const FieldLook& look) { return look.text ? TextStyle(*look.text) : TextStyle(); }

// Uses the margins of the normal frame even while the field is focused, so the text does not shift
// when the focus changes. draw() and pointer() must both use this room, or clicks would miss the
// characters.
Rect text_room(const FieldLook& look, Vec2 size) {
	return (look.frame ? look.frame->margins : Sides(6)).inside({{}, size});
}
}

// --- Text

void TextField::set_text(std::string text) {
	if (text == _text) return;
	_text = std::move(text);
	_layout = nullptr;
	// The old caret and selection may lie beyond the new text, so both are reset to its end.
	// `changed` is not emitted here but in replace().
	set_caret(int(character_count(_text)));
}

void TextField::set_look(Res<FieldLook> look) {
	_look = std::move(look);
	_layout = nullptr;
	needs_changed();
}

// Also ends the selection, because both of its ends move to the same place. Callers may pass
// places outside the text, such as -1 for Left at the start.
void TextField::set_caret(int place) { _caret = _selected_from = std::clamp(place, 0, int(character_count(_text))); }

void TextField::select_all() {
	set_caret(int(character_count(_text)));
	// Must follow set_caret(), which would otherwise collapse the selection again.
	_selected_from = 0;
}

std::string_view TextField::selected() const {
	return characters(_text, std::size_t(selection_begin()), std::size_t(selection_size()));
}

// Drops control characters such as line breaks and tabs, then cuts the rest to the free space. If
// nothing remains, the selected text is not deleted either.
void TextField::write(std::string_view added) {
	std::string clean;
	for (std::string_view rest = added; char32_t character = next_character(rest);)
		if (character >= ' ' && character != 127) append_character(clean, character);
	std::string_view fitting = clean;
	if (most_characters > 0) {
		// The selection will be replaced, so it does not count: with a limit of 10, 8 characters
		// and 3 of them selected, 5 are kept and 5 more fit. The text may already exceed the
		// limit, since set_text() does not check it; then the space is 0.
		int kept = int(character_count(_text)) - selection_size();
		fitting = characters(clean, 0, std::size_t(std::max(most_characters - kept, 0)));
	}
	if (!fitting.empty()) replace(selection_begin(), selection_size(), fitting);
}

void TextField::replace(int from, int count, std::string_view with) {
	// Backspace at the start asks for place -1 and Delete at the end for one character too many;
	// both end here without a change. Places count characters, not bytes.
	if (from < 0 || from + count > int(character_count(_text))) return;
	std::string text(characters(_text, 0, std::size_t(from)));
	text.append(with).append(characters(_text, std::size_t(from + count)));
	set_text(std::move(text));
	// set_text() has put the caret at the end of the whole text, so it is moved behind the
	// insertion afterwards. Listeners of `changed` then find text and caret complete.
	set_caret(from + int(character_count(with)));
	changed(_text);
}

void TextField::key(InputEvent& event) {
	if (disabled) return;
	// Marks keys as handled even if the field has no use for them.
	event.handle();
	if (event.kind == InputEvent::Kind::Text) return write(event.text);
	if (event.kind != InputEvent::Kind::KeyDown) return;
	int from = selection_begin(), count = selection_size();
	if (event.key == Id("Backspace"))
		count ? replace(from, count, {}) : replace(from - 1, 1, {});
	else if (event.key == Id("Delete"))
		replace(from, std::max(count, 1), {});
	else if (event.key == Id("Left"))
		set_caret(count ? from : from - 1);
	else if (event.key == Id("Right"))
		set_caret(from + std::max(count, 1));
	else if (event.key == Id("Home"))
		set_caret(0);
	else if (event.key == Id("End"))
		set_caret(int(character_count(_text)));
	else if (event.key == Id("Escape"))
		give_up_focus();
	else if (!event.repeat && (event.key == Id("Return") || event.key == Id("Keypad Enter"))) {
		// Ignore repeated events of a held key, so that the text is submitted only once.
		give_up_focus();
		submitted(_text); // emitted after the field has lost the focus, so that a listener can restore the focus
	}
}

void TextField::pointer(InputEvent& event) {
	if (disabled || event.handled() || !event.main_button()) return;
	bool press = event.kind == InputEvent::Kind::Press;
	bool drags = event.kind == InputEvent::Kind::Move && event.buttons && has_focus();
	if (!press && !drags) return;
	if (press) take_focus();
	// set_caret() overwrites the fixed end of the selection, so a drag saves it first and puts it
	// back below. A press leaves it at the new caret, where a following drag starts.
	int from = _selected_from;
	Rect room = text_room(shown_look(), size());
	// Undoes the shift used in draw(): with the room starting at 6 and 40 scrolled, a click at 26
	// is at 60 in the text.
	set_caret(layout().place_at({event.local.x - room.position.x + _scrolled, 0}));
	if (drags) _selected_from = from;
}

// --- Look

void TextField::engine_enter() {
	_layout = nullptr;
	needs_changed();
	Control::engine_enter();
}

const TextLayout& TextField::layout() const {
	// Whatever changes the text or the look must reset `_layout`, or the old one stays in use.
	if (!_layout) _layout = lay_out(_text, text_style(shown_look()));
	return *_layout;
}

Vec2 TextField::content_size() const { return {usual_size.x / 2, usual_size.y}; }

void TextField::draw(Canvas& canvas) {
	auto& look = shown_look();
	bool focused = has_focus();
	Vec2 size = given_size();
	draw_frame(canvas, look, size, focused);
	Rect room = text_room(look, size);
	auto clip = canvas.clipped(room);
	auto& text = layout();
	// Scrolling moves no more than needed. In a room of 100, a caret at 150 scrolls from 0 to 52,
	// which leaves 2 px for the caret itself; going back to 60 keeps 52, and going to 30 scrolls
	// to 30.
	Rect caret = text.character_rect(_caret);
	// Scroll so that the caret stays visible.
	_scrolled = std::clamp(_scrolled, std::max(caret.position.x + 2 - room.size.x, 0.0), caret.position.x);
	Vec2 at{room.position.x - _scrolled, room.position.y + (room.size.y - text.size().y) / 2};
	bool selects = focused && selection_size() > 0;
	// Drawn before the text, so that it lies behind the characters.
	if (selects) {
		double from = text.character_rect(selection_begin()).position.x;
		double end = text.character_rect(selection_begin() + selection_size()).position.x;
		canvas.rectangle({{at.x + from, at.y}, {end - from, caret.size.y}}, look.selection_color);
	}
	if (!_text.empty())
		text.draw(canvas, at);
	else if (!hint.empty()) {
		TextStyle style = text_style(look);
		style.color = look.hint_color;
		lay_out(hint, style)->draw(canvas, at);
	}
	// Shown for 500 ms, then hidden for 500 ms, and left out while there is a selection.
	if (focused && !selects && tree()->clock().milliseconds() / blink % 2 == 0)
		canvas.rectangle({{at.x + caret.position.x, at.y + 1}, {2, caret.size.y - 2}}, look.caret_color);
}

// --- Numbers

NumberField::NumberField() {
	pointer_mode = PointerMode::Stop;
	step = 1;
}

// The wanted size does not depend on the look, so no needs_changed() is required.
void NumberField::set_look(Res<FieldLook> look) { _look = std::move(look); }

Vec2 NumberField::content_size() const { return {usual_size.x * 0.75, usual_size.y}; }

// Without a step, moves by a hundredth of the range: 0.5 for limits 0 and 50. choose() keeps the
// result within the limits.
void NumberField::take_step() { choose(value() + _direction * (step > 0 ? step : (highest() - lowest()) / 100)); }

void NumberField::pointer(InputEvent& event) {
	if (event.kind == InputEvent::Kind::Release) _direction = 0;
	if (event.handled() || !event.main_button() || event.kind != InputEvent::Kind::Press) return;
	double x = event.local.x, width = size().x;
	_direction = x < button_width() ? -1 : x >= width - button_width() ? 1 : 0;
	if (_direction == 0) return take_focus();
	// Losing the focus applies a typed number first, so the step starts from it: 12 typed, then a
	// press on the right button, gives 13 with step 1.
	give_up_focus();
	_next_step = tree()->clock().milliseconds() + first_repeat;
	take_step();
}

void NumberField::frame(double) {
	if (_direction == 0 || tree()->clock().milliseconds() < _next_step) return;
	// Counts from now, not from the planned time, so a long frame causes one step and not a burst.
	_next_step = tree()->clock().milliseconds() + next_repeat;
	take_step();
}

void NumberField::focus_changed(bool has_it) {
	// Typing starts from nothing; draw() shows the old value until the first character arrives.
	if (has_it) return _typed.clear();
	char* end = nullptr;
	double number = std::strtod(_typed.c_str(), &end);
	// strtod reads as far as it can, so "12-3" gives 12. If it reads nothing, as for an empty text
	// or a lone "-", the value stays.
	if (end != _typed.c_str() && std::isfinite(number)) choose(number);
	_typed.clear();
}

void NumberField::key(InputEvent& event) {
	event.handle();
	if (event.kind == InputEvent::Kind::Text) {
		for (char c : event.text)
			if (std::strchr("0123456789.-", c) && _typed.size() < 12) _typed += c;
	} else if (event.kind == InputEvent::Kind::KeyDown) {
		if (event.key == Id("Backspace") && !_typed.empty())
			_typed.pop_back();
		else if (event.key == Id("Return") || event.key == Id("Keypad Enter") || event.key == Id("Escape")) {
			// Clearing comes before the loss of focus, so focus_changed() finds no number and the
			// old value stays.
			if (event.key == Id("Escape")) _typed.clear();
			give_up_focus();
		}
	}
}

void NumberField::draw(Canvas& canvas) {
	auto& look = shown_look();
	Vec2 size = given_size();
	double width = button_width();
	draw_frame(canvas, look, size, has_focus());
	TextStyle style = text_style(look);
	std::string shown = has_focus() && !_typed.empty() ? _typed : real_text(value()) + unit;
	auto text = lay_out(shown, style);
	text->draw(canvas, (size - text->size()) * 0.5);
	auto& button = look_or_usual(*this, Res<ButtonLook>(), "主题/按钮");
	for (int side : {-1, 1}) {
		Rect place{{side < 0 ? 0 : size.x - width, 0}, {width, size.y}};
		// At a limit, the button looks disabled even while it is held.
		bool ends = side < 0 ? value() <= lowest() : value() >= highest(), held = _direction == side && !ends;
		auto& picture = ends ? button.disabled : held ? button.pressed : button.normal;
		if (picture) canvas.nine_part(*picture, place);
		Vec2 middle = place.center() + Vec2{0, (held ? button.sinks : 0) - button.lip / 2};
		Color color = ends ? button.disabled_text : style.color;
		canvas.rectangle({middle - Vec2{6, 2}, {12, 4}}, color);
		// The right button adds an upright bar to the flat one, which turns the minus into a plus.
		if (side > 0) canvas.rectangle({middle - Vec2{2, 6}, {4, 12}}, color);
	}
}
