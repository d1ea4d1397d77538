#include "engine/ui/scroll_box.h"
#include "engine/draw/canvas.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"
#include "engine/ui/layout.h"

DEFINE_FIELDS(ScrollBox, field_property<&ScrollBox::offset, &ScrollBox::set_offset>("offset"))

namespace {
constexpr double slowest = 1;       // px/s; a slower glide stops
constexpr double caught_speed = 60; // px/s; if a list glides faster than this, a press only stops the list
// Seconds over which the speed of a drag is averaged, since some frames get no event and others two.
constexpr double speed_memory = 0.03;
constexpr double shade_step = 4; // px; width of the strips in which each end is shaded
constexpr double small_box = 64; // px; in boxes that are shorter than this, the strips have half the width
constexpr float shades[] = {0.75f, 0.5f, 0.28f, 0.12f};
constexpr Color shade = Color::hex(0x120f24);
}

ScrollBox::ScrollBox() {
	pointer_mode = PointerMode::Stop;
	_draws_over = true;
}

// --- Layout

Control* ScrollBox::content() const {
	Control* first = nullptr;
	each_shown([&](Control& child) {
		if (!first) first = &child;
	});
	return first;
}

// The box must be as wide as its content, but can have any length.
Vec2 ScrollBox::content_size() const {
	Control* child = content();
	if (!child) return {};
	Vec2 wanted = child->wanted_size();
	return sideways ? Vec2{0, wanted.y} : Vec2{wanted.x, 0};
}

void ScrollBox::arrange() {
	Vec2 size = given_size();
	Control* child = content();
	_length = child ? along(child->wanted_size()) : 0;
	_offset = std::clamp(_offset, 0.0, std::max(_length - along(size), 0.0));
	if (!child) return;
	double length = std::max(_length, along(size)), start = -std::round(_offset);
	put(*child, sideways ? Rect{{start, 0}, {length, size.y}} : Rect{{0, start}, {size.x, length}});
}

std::optional<Rect> ScrollBox::children_clip() const {
	Vec2 size = given_size();
	double before = _offset > 0 ? 0 : overhang, after = _offset < _length - along(size) ? 0 : overhang;
	return sideways ? Sides(-before, -overhang, -after, -overhang).inside({{}, size})
	                : Sides(-overhang, -before, -overhang, -after).inside({{}, size});
}

void ScrollBox::set_offset(double offset) {
	if (in_tree()) offset = std::clamp(offset, 0.0, furthest());
	if (offset == _offset) return;
	_offset = offset;
	arrange_later();
	scrolled();
}

double ScrollBox::page() const { return along(size()); }

double ScrollBox::maximum() const {
	size(); // updates the layout, and with it `_length`
	return _length;
}

void ScrollBox::show(const Control& part) {
	if (!in_tree() || !is_ancestor_of(part)) return;
	double shaded = hints ? std::size(shades) * shade_step : 0;
	double start = along(to_local(part.to_world({}))) + _offset - shaded;
	double end = start + along(part.size()) + 2 * shaded;
	set_offset(std::max(std::min(_offset, start), end - page()));
}

// --- Dragging and gliding

ScrollBox* ScrollBox::around(Control& control, Vec2 way) {
	bool wants_sideways = std::abs(way.x) > std::abs(way.y);
	ScrollBox* second_best = nullptr;
	for (Node* node = &control; node; node = node->parent()) {
		auto list = dynamic_cast<ScrollBox*>(node);
		if (!list || !list->drags || !list->runs() || list->furthest() <= 0) continue;
		if (std::abs(list->along(way)) < list->threshold) continue;
		if (list->sideways == wants_sideways) return list;
		if (!second_best) second_best = list;
	}
	return second_best;
}

ScrollBox* ScrollBox::caught(Control& control) {
	ScrollBox* moving = nullptr;
	for (Node* node = &control; node; node = node->parent()) {
		auto list = dynamic_cast<ScrollBox*>(node);
		if (!list || !list->drags) continue;
		if (!moving && std::abs(list->_speed) > caught_speed) moving = list;
		list->stop();
	}
	if (moving) moving->begin_drag();
	return moving;
}

void ScrollBox::begin_drag() {
	_dragging = true;
	_speed = _moved = 0;
	_last_frame = tree()->clock().microseconds();
}

void ScrollBox::drag(Vec2 motion) {
	if (!_dragging) begin_drag();
	double way = -along(motion);
	_moved += way;
	set_offset(_offset + way);
}

void ScrollBox::end_drag() { _dragging = false; }

void ScrollBox::turn(Vec2 wheel) {
	stop();
	double notches = sideways && wheel.x != 0 ? wheel.x : -wheel.y;
	set_offset(_offset + notches * notch);
}

void ScrollBox::frame(double) {
	if (!_dragging && _speed == 0) return;
	// Use real time, so that lists do not depend on the game's speed.
	std::int64_t now = tree()->clock().microseconds();
	double delta = std::clamp(double(now - std::exchange(_last_frame, now)) / 1e6, 1e-3, 0.05);
	if (double way = std::exchange(_moved, 0); _dragging || way != 0) {
		_speed += (way / delta - _speed) * (1 - std::exp(-delta / speed_memory));
		_speed = std::clamp(_speed, -top_speed, top_speed);
	}
	if (_dragging) return;
	double before = _offset;
	set_offset(_offset + _speed * delta);
	_speed = move_toward(_speed, 0, friction * delta);
	if (std::abs(_speed) < slowest || _offset == before) _speed = 0;
}

// --- Shades that hint at more content

void ScrollBox::draw_over(Canvas& canvas) {
	if (!hints) return;
	Vec2 size = given_size();
	double length = along(size);
	double step = length < small_box ? shade_step / 2 : shade_step;
	auto draw_end = [&](bool end) {
		for (int i = 0; float opacity : shades) {
			double at = end ? length - ++i * step : i++ * step;
			canvas.rectangle(sideways ? Rect{{at, 0}, {step, size.y}} : Rect{{0, at}, {size.x, step}},
			                 shade.with_alpha(opacity));
		}
	};
	double hidden = _length - length;
	if ((steady_hints ? hidden : _offset) > 0.5) draw_end(false);
	if ((steady_hints ? hidden : hidden - _offset) > 0.5) draw_end(true);
}
