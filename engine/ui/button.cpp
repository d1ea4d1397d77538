#include "engine/ui/button.h"
#include "engine/draw/canvas.h"
#include "engine/time/timeline.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(Button, field_property<&Button::text, &Button::set_text>("text"),
              field_property<&Button::wrap, &Button::set_wrap>("wrap"),
              field_property<&Button::icon, &Button::set_icon>("icon"),
              field_property<&Button::look, &Button::set_look>("look"),
              field_property<&Button::font_size, &Button::set_font_size>("font_size"),
              field_property<&Button::on, &Button::set_on>("on"),
              field_property<&Button::disabled, &Button::set_disabled>("disabled"))

namespace {
constexpr double slip = 12;       // px; a finger may slip this far off the button and still press it
constexpr double rise_time = 0.1; // seconds that the button looks pressed after a tap, so that even a short tap is seen
}

// --- State

void Button::set_on(bool on) {
	if (on == _on) return;
	_on = on;
	arrange_later();
}

void Button::set_disabled(bool disabled) {
	if (disabled == _disabled) return;
	_disabled = disabled;
	if (disabled) let_go();
	arrange_later();
}

void Button::press() {
	if (_disabled) return;
	if (one_at_a_time) meaning_changed();
	Ref<Button> self = *this;
	if (toggle) {
		set_on(!_on);
		toggled(_on);
	}
	if (self) pressed();
}

double Button::reach_of(const Control& control) {
	Vec2 size = control.size();
	// `least_touch` is a size on the screen, so convert it if the control is drawn scaled.
	double shown = (control.to_screen({0, 1}) - control.to_screen({})).length();
	return shown > 0 ? std::max((least_touch / shown - std::min(size.x, size.y)) / 2, 0.0) : 0;
}

void Button::hold(bool inside) {
	if (_held && inside == _inside) return;
	_held = true;
	_inside = inside;
	arrange_later();
}

void Button::let_go() {
	if (!_held) return;
	_held = false;
	arrange_later();
	if (_inside && in_tree() && !_rising) {
		_rising = true;
		after(
		    *this, rise_time,
		    [this] {
			    _rising = false;
			    arrange_later();
		    },
		    real_time);
	}
	went_up();
}

void Button::pointer(InputEvent& event) {
	if (_disabled || !event.main_button()) return;
	switch (event.kind) {
	case InputEvent::Kind::Press: {
		if (event.handled()) return;
		Ref<Button> self = *this;
		hold(true);
		went_down();
		if (self && on_press) press();
		return;
	}
	case InputEvent::Kind::Move:
		// If the event is handled already, another control has taken over the gesture, such as a list that scrolls.
		if (_held) event.handled() ? let_go() : hold(Rect{{}, size()}.grown(reach() + slip).contains(event.local));
		return;
	case InputEvent::Kind::Release: {
		if (!_held) return;
		// The button acts only if it is still visible: a second finger may have opened another screen.
		bool acts = _inside && !on_press && !event.handled() && visible_in_tree();
		Ref<Button> self = *this;
		let_go();
		if (self && acts) press();
		return;
	}
	default: return;
	}
}

void Button::engine_exit() {
	_held = _rising = false;
	Control::engine_exit();
}

// --- Content

void Button::engine_enter() {
	_layout = nullptr;
	needs_changed();
	Control::engine_enter();
}

double Button::text_width() const {
	if (!_wrap) return 0;
	auto& look = shown_look();
	double width = given_size().x > 0 ? given_size().x : place().size.x;
	double sign = _icon ? _icon->size().x + look.gap : 0;
	return std::max(width - look.margins.sum().x - sign, 0.0);
}

const TextLayout& Button::layout() const {
	double width = text_width();
	if (_layout && width == _laid_out_for) return *_layout;
	auto& look = shown_look();
	TextStyle style = look.text ? TextStyle(*look.text) : TextStyle();
	if (_font_size) style.size = *_font_size;
	_laid_out_for = width;
	_layout = lay_out(_text, style, {width, 0, TextAlign::Center});
	return *_layout;
}

// The size of icon and text side by side.
Vec2 Button::label_size() const {
	Vec2 text = _text.empty() ? Vec2{} : layout().size(), sign = _icon ? _icon->size() : Vec2{};
	double gap = _icon && !_text.empty() ? shown_look().gap : 0;
	return {text.x + gap + sign.x, std::max(text.y, sign.y)};
}

Vec2 Button::content_size() const {
	if (_text.empty() && !_icon) return {};
	auto& look = shown_look();
	Vec2 size = label_size() + look.margins.sum() + Vec2{0, look.lip};
	return unless_given(_wrap ? Vec2{0, size.y} : size);
}

void Button::size_changed() {
	if (text_width() != _laid_out_for) needs_changed();
}

void Button::arrange() {
	Vec2 sinks{0, sunk() ? shown_look().sinks : 0};
	for (Node* node : children()) // hidden children too, since showing them later does not place them again
		if (auto control = dynamic_cast<Control*>(node)) put_anchored(*control, {sinks, given_size()});
}

void Button::draw(Canvas& canvas) {
	auto& look = shown_look();
	Vec2 size = given_size();
	auto& picture = _disabled ? look.disabled : _on && look.on ? look.on : sunk() ? look.pressed : look.normal;
	if (picture) canvas.nine_part(*picture, {{}, size});
	Vec2 label = label_size();
	Vec2 at = (size - Vec2{0, look.lip} - label) * 0.5 + Vec2{0, sunk() ? look.sinks : 0};
	if (_icon) {
		Vec2 sign = _icon->size();
		Vec2 place{at.x, at.y + (label.y - sign.y) / 2};
		canvas.picture(*_icon, Vec2{std::round(place.x), std::round(place.y)},
		               _disabled ? Color{0.6f, 0.6f, 0.6f, 1} : Color());
		at.x += sign.x + look.gap;
	}
	if (_text.empty()) return;
	auto& text = layout();
	at.y += (label.y - text.size().y) / 2;
	if (!_disabled) return text.draw(canvas, at);
	// The text is drawn in its own colour times the tint. To get `disabled_text`, divide by the text's colour first.
	Color own = text.style().color;
	auto share = [](float wanted, float given) { return given > 0 ? wanted / given : wanted; };
	Color grey = look.disabled_text;
	text.draw(canvas, at, {share(grey.r, own.r), share(grey.g, own.g), share(grey.b, own.b), grey.a});
}
