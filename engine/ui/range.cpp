/*
 * Keeps a number between two limits and shows it as a bar or as a knob to drag. set_value() fits
 * each new value to limits and step, then hands the old share to value_changed(), from which
 * ProgressBar starts its lost part. Player input goes through choose(), which adds the `changed`
 * signal. Both controls paint with draw_bar().
 */
#include "engine/ui/range.h"
#include "engine/draw/canvas.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(Range, field_property<&Range::lowest, &Range::set_lowest>("lowest"),
              field_property<&Range::highest, &Range::set_highest>("highest"),
              field_property<&Range::value, &Range::set_value>("value"))
DEFINE_FIELDS(ProgressBar, field_property<&ProgressBar::look, &ProgressBar::set_look>("look"))
DEFINE_FIELDS(Slider, field_property<&Slider::look, &Slider::set_look>("look"))

// --- Range

double Range::fitting(double value) const {
	// Steps count from the lowest value, not from 0: with lowest 5 and step 10, 17 becomes 15.
	if (step > 0) value = _lowest + std::round((value - _lowest) / step) * step;
	// std::clamp needs ordered limits, but they are set one by one and may cross for a while. Then
	// the result is the lowest.
	return std::clamp(value, _lowest, std::max(_lowest, _highest));
}

void Range::set_value(double value) {
	_wanted = value;
	value = fitting(value);
	if (value == _value) return;
	double before = share();
	_value = value;
	value_changed(before);
}

void Range::choose(double value) {
	double before = _value;
	set_value(value);
	if (_value != before) changed(_value);
}

void Range::set_lowest(double lowest) {
	_lowest = lowest;
	// Outside the tree, the limits may arrive after the value: 150 is first cut to 100, and
	// returns once the highest is 200. Inside the tree, a value that was cut stays cut.
	set_value(in_tree() ? _value : _wanted);
}

void Range::set_highest(double highest) {
	_highest = highest;
	set_value(in_tree() ? _value : _wanted);
}

// --- Bars

void draw_bar(Canvas& canvas, const BarLook& look, const Rect& to, double share, double lost_until, bool from_right,
              Color tint) {
	if (look.ground)
		canvas.nine_part(*look.ground, to);
	else
		canvas.rectangle(to, look.ground_color);
	Rect inner = to.grown(-look.edge);
	if (inner.empty()) return;
	// Round the length to picture pixels, but show at least one pixel unless the bar is empty.
	auto length = [&](double share) {
		return share <= 0 ? 0 : std::max(std::round(inner.size.x * share / 2) * 2, 2.0);
	};
	auto draw = [&](double from, double until, const Res<Picture>& picture, Color color) {
		// Also skips the lost part when it ends at or before the filled part, as with the default
		// `lost_until` of 0.
		if (until <= from) return;
		Rect part{{inner.position.x + (from_right ? inner.size.x - until : from), inner.position.y},
		          {until - from, inner.size.y}};
		if (picture)
			canvas.nine_part(*picture, part, tint);
		else
			canvas.rectangle(part, color * tint);
	};
	double filled = length(share);
	draw(0, filled, look.fill, look.fill_color);
	draw(filled, length(lost_until), look.lost, look.lost_color);
}

void ProgressBar::draw(Canvas& canvas) {
	double lost = 0;
	// The factor stays 1 until `linger_time` is left, then falls to 0. From 0.8 to 0.5, with half
	// of `linger_time` left, the lost part ends at 0.65.
	if (_lost_for > 0) lost = share() + (_lost_from - share()) * std::min(_lost_for / linger_time, 1.0);
	draw_bar(canvas, look_or_usual(*this, _look, "主题/条"), {{}, given_size()}, share(), lost, from_right, fill_tint);
}

void ProgressBar::value_changed(double before) {
	if (!lingers || share() >= before) return;
	// A further loss during the wait keeps the older end, so quick losses add up to one part; only
	// the time starts anew.
	if (_lost_for <= 0) _lost_from = before;
	_lost_for = 2 * linger_time;
}

void ProgressBar::frame(double delta) { _lost_for = std::max(_lost_for - delta, 0.0); }

// --- Slider

Slider::Slider() { pointer_mode = PointerMode::Stop; }

void Slider::set_look(Res<SliderLook> look) {
	_look = std::move(look);
	needs_changed();
}

void Slider::engine_enter() {
	needs_changed();
	Control::engine_enter();
}

Vec2 Slider::content_size() const { return {shown_look().knob_size.x * 2, shown_look().knob_size.y}; }

void Slider::pointer(InputEvent& event) {
	// Comes before the checks below, so that a release that was already handled also lets go of
	// the knob.
	if (event.kind == InputEvent::Kind::Release) _held = false;
	if (!event.main_button() || event.handled()) return;
	double width = shown_look().knob_size.x, way = size().x - width;
	if (event.kind == InputEvent::Kind::Press) {
		_held = true;
		// If the player touches the knob, the knob keeps its distance to the finger and does not jump. If the press is
		// beside the knob, the knob moves there.
		double from_middle = event.local.x - (width / 2 + share() * way);
		// With width 200, knob 20 and share 0.5, the middle is at 100. A press at 105 gives a grip
		// of 5 and leaves the value alone; a press at 150 gives 0.
		_grip = std::abs(from_middle) <= width / 2 ? from_middle : 0;
	} else if (event.kind != InputEvent::Kind::Move || !_held)
		return;
	if (way > 0) choose(lowest() + (event.local.x - _grip - width / 2) / way * (highest() - lowest()));
}

void Slider::draw(Canvas& canvas) {
	auto& look = shown_look();
	Vec2 size = given_size();
	double at = std::round((size.x - look.knob_size.x) * share());
	Rect bar{{0, std::floor((size.y - look.bar_height) / 2)}, {size.x, look.bar_height}};
	static const BarLook plain;
	draw_bar(canvas, look.bar ? *look.bar : plain, bar, (at + look.knob_size.x / 2) / size.x);
	Rect knob{{at, std::floor((size.y - look.knob_size.y) / 2)}, look.knob_size};
	if (look.knob)
		canvas.nine_part(*look.knob, knob);
	else
		canvas.rectangle(knob, Color::hex(0xf9be46), 4);
}
