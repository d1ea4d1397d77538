#include "engine/ui/control.h"
#include "engine/draw/view.h"
#include "engine/tree/tree.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"

DEFINE_FIELDS(Sides)
// The order matters when a control is copied: place and anchor come after position and size. So the copy gets the
// original place and anchor, and not values calculated from position and size.
DEFINE_FIELDS(Control, field_property<&Control::position, &Control::set_position>("position"),
              field_property<&Control::size, &Control::set_size>("size"),
              field_property<&Control::place, &Control::set_place>("place"),
              field_property<&Control::anchors, &Control::set_anchors>("anchors"),
              field_property<&Control::anchor, &Control::set_anchor>("anchor"),
              field_property<&Control::minimum, &Control::set_minimum>("minimum"),
              field_property<&Control::grow, &Control::set_grow>("grow"),
              field_property<&Control::fit_x, &Control::set_fit_x>("fit_x"),
              field_property<&Control::fit_y, &Control::set_fit_y>("fit_y"),
              field_property<&Control::rotation, &Control::set_rotation>("rotation"),
              field_property<&Control::scale, &Control::set_scale>("scale"),
              field_property<&Control::pivot, &Control::set_pivot>("pivot"),
              field_property<&Control::shift, &Control::set_shift>("shift"), field_range("press_after", 0, 5))

namespace {
Sides shares_of(Anchor anchor) {
	switch (anchor) {
	case Anchor::Auto:
	case Anchor::Custom:
	case Anchor::TopLeft: break;
	case Anchor::Top: return {0.5, 0, 0.5, 0};
	case Anchor::TopRight: return {1, 0, 1, 0};
	case Anchor::Left: return {0, 0.5, 0, 0.5};
	case Anchor::Center: return 0.5;
	case Anchor::Right: return {1, 0.5, 1, 0.5};
	case Anchor::BottomLeft: return {0, 1, 0, 1};
	case Anchor::Bottom: return {0.5, 1, 0.5, 1};
	case Anchor::BottomRight: return 1;
	case Anchor::TopWide: return {0, 0, 1, 0};
	case Anchor::MiddleWide: return {0, 0.5, 1, 0.5};
	case Anchor::BottomWide: return {0, 1, 1, 1};
	case Anchor::LeftTall: return {0, 0, 0, 1};
	case Anchor::CenterTall: return {0.5, 0, 0.5, 1};
	case Anchor::RightTall: return {1, 0, 1, 1};
	case Anchor::Full: return {0, 0, 1, 1};
	}
	return {};
}

struct Span {
	double start, length;
};

// Calculates start and length along one axis: from share a to share b of the room, moved by `offset` and lengthened by
// `extra`, but at least `least` long.
Span anchored_span(double room, double a, double b, double offset, double extra, double least) {
	double length = std::max(room * (b - a) + extra, least);
	// Round only the part that comes from the shares. `offset`, which was set by hand, stays exact.
	double start = std::round(a == b ? (room - length) * a : room * a);
	return {start + offset, length};
}

Span fitted_span(Span room, Fit fit, double own, double wanted) {
	if (fit == Fit::Auto) fit = own > 0 ? Fit::Middle : Fit::Fill;
	double left = std::max(room.length - wanted, 0.0);
	switch (fit) {
	case Fit::Begin: return {room.start, wanted};
	case Fit::End: return {room.start + left, wanted};
	case Fit::Middle: return {room.start + std::floor(left / 2), wanted};
	default: return {room.start, std::max(room.length, wanted)};
	}
}
}

// --- Place

Control* Control::above() const {
	if (free_standing()) return nullptr;
	for (Node* node = parent(); node; node = node->parent()) {
		if (auto control = object_cast<Control>(node)) return control;
		if (object_cast<CanvasNode>(node) || object_cast<Layer>(node)) return nullptr;
	}
	return nullptr;
}

Vec2 Control::room_on_screen() const {
	if (!in_tree()) return {};
	for (Node* node = parent(); node; node = node->parent()) {
		if (object_cast<CanvasNode>(node)) return {};
		if (auto view = object_cast<View>(node)) return view->size();
		if (object_cast<Layer>(node)) break;
	}
	return tree()->view_size();
}

Vec2 Control::room() const {
	Control* parent = above();
	return parent ? parent->size() : room_on_screen();
}

Rect Control::rect() const {
	if (!in_tree()) return anchored({{}, room()});
	tree()->layout().settle();
	return _rect;
}

Rect Control::screen_rect() const {
	Vec2 size = this->size();
	Vec2 corners[] = {to_screen({}), to_screen({size.x, 0}), to_screen(size), to_screen({0, size.y})};
	return Rect::around(corners);
}

void Control::set_position(Vec2 position) {
	Vec2 now = _anchors == Sides() ? _place.position : anchored({{}, room()}).position;
	Vec2 way = position - now;
	if (way == Vec2{}) return;
	_place.position += way;
	place_changed();
}

void Control::set_size(Vec2 size) {
	Vec2 room = _anchors == Sides() ? Vec2{} : this->room();
	Vec2 extra = size - room * Vec2{_anchors.right - _anchors.left, _anchors.bottom - _anchors.top};
	if (extra == _place.size) return;
	_place.size = extra;
	needs_changed();
}

void Control::set_rect(const Rect& rect) {
	set_size(rect.size);
	set_position(rect.position);
}

void Control::set_place(const Rect& place) {
	if (place == _place) return;
	_place = place;
	needs_changed();
}

void Control::set_anchor(Anchor anchor) {
	if (anchor == _anchor) return;
	_anchor = anchor;
	if (anchor != Anchor::Custom) _anchors = shares_of(anchor);
	needs_changed();
}

void Control::set_anchors(const Sides& shares) {
	_anchor = Anchor::Custom;
	_anchors = shares;
	needs_changed();
}

void Control::set_minimum(Vec2 size) {
	if (size == _minimum) return;
	_minimum = size;
	needs_changed();
}

void Control::set_grow(Vec2 shares) {
	_grow = shares;
	place_changed();
}

void Control::set_fit_x(Fit fit) {
	_fit_x = fit;
	place_changed();
}

void Control::set_fit_y(Fit fit) {
	_fit_y = fit;
	place_changed();
}

Vec2 Control::least_size() const {
	if (_least_stale) {
		_least = larger(_minimum, content_size());
		_least = {std::ceil(_least.x - 1e-6), std::ceil(_least.y - 1e-6)};
		_least_stale = false;
	}
	return _least;
}

Vec2 Control::wanted_size() const { return larger(least_size(), _anchors == Sides() ? _place.size : Vec2{}); }

Rect Control::anchored(const Rect& room) const {
	Vec2 least = least_size();
	Span x = anchored_span(room.size.x, _anchors.left, _anchors.right, _place.position.x, _place.size.x, least.x);
	Span y = anchored_span(room.size.y, _anchors.top, _anchors.bottom, _place.position.y, _place.size.y, least.y);
	return {room.position + Vec2{x.start, y.start}, {x.length, y.length}};
}

Vec2 Control::room_for(const Control& child) {
	Vec2 least = child.least_size();
	auto along = [](double a, double b, double offset, double extra, double least) {
		if (a < b) return std::max((least - extra) / (b - a), 0.0);
		double length = std::max(extra, least);
		// The room must be large enough that the child is cut off neither at its start nor at its end.
		return std::max(a < 1 ? length + offset / (1 - a) : 0, a > 0 ? length - offset / a : 0);
	};
	auto& shares = child._anchors;
	auto& place = child._place;
	return {along(shares.left, shares.right, place.position.x, place.size.x, least.x),
	        along(shares.top, shares.bottom, place.position.y, place.size.y, least.y)};
}

// --- Updates. When a control's children must be placed again, the control or one above it is put into the layout's
// queue. Until the queue is processed, the children's transforms are marked as out of date. Reading such a transform
// updates the layout first.

void Control::needs_changed() {
	if (_least_stale) return;
	_least_stale = true;
	place_changed();
}

void Control::place_changed() {
	Control* parent = above();
	if (!parent) return arrange_later();
	parent->arrange_later();
	if (parent->arranges()) parent->needs_changed();
}

void Control::arrange_later() {
	_stale = true;
	if (_queued || !in_tree()) return;
	_queued = true;
	moved();
	tree()->layout().renew_later(*this);
}

void Control::put(Control& child, const Rect& rect) {
	// Update the cached least size: while it is out of date, needs_changed() does nothing.
	child.least_size();
	bool resized = rect.size != child._rect.size;
	if (resized || rect.position != child._rect.position) {
		child._rect = rect;
		child.moved();
	}
	if (resized) {
		child._stale = true;
		child.size_changed();
		if (child.resized.has_listeners() && !std::exchange(child._tells_size, true))
			child.tree()->layout().tell_resized(child);
	}
	if (child._stale) child.renew();
}

void Control::put_fitted(Control& child, const Rect& room) {
	Vec2 own = child._anchors == Sides() ? child._place.size : Vec2{}, wanted = child.wanted_size();
	Span x = fitted_span({room.position.x, room.size.x}, child._fit_x, own.x, wanted.x);
	Span y = fitted_span({room.position.y, room.size.y}, child._fit_y, own.y, wanted.y);
	put(child, {{x.start, y.start}, {x.length, y.length}});
}

void Control::renew() {
	_stale = false;
	arrange();
	auto place_below = [this](auto& place_below, Node& plain) -> void {
		for (Node* node : plain.children())
			if (auto control = object_cast<Control>(node))
				put_anchored(*control, {{}, given_size()});
			else if (!object_cast<CanvasNode>(node) && !object_cast<Layer>(node))
				place_below(place_below, *node);
	};
	for (Node* node : children())
		if (!node->children().empty() && !object_cast<CanvasNode>(node) && !object_cast<Layer>(node))
			place_below(place_below, *node);
}

void Control::arrange() {
	for (Node* node : children())
		if (auto control = object_cast<Control>(node)) put_anchored(*control, {{}, given_size()});
}

void Control::engine_enter() {
	_queued = false;
	if (_listed_in != tree()) {
		_listed_in = tree();
		tree()->layout().pointer().add(*this);
	}
	Control* parent = above();
	if (!parent || (_stale && !parent->_stale)) arrange_later();
	if (parent && !parent->_stale) parent->arrange_later();
}

void Control::engine_exit() { give_up_focus(); }

void Control::children_changed() {
	arrange_later();
	if (arranges()) needs_changed();
}

void Control::visible_changed() {
	if (Control* parent = above(); parent && parent->arranges()) place_changed();
}

// --- Look

Vec2 Control::shown_origin(Vec2 position) const {
	Vec2 pivot = _pivot * given_size();
	return position + _shift + pivot - Transform::from({}, _rotation, _scale) * pivot;
}

Transform Control::local_transform() const {
	if (in_tree()) tree()->layout().settle();
	if (_rotation == 0 && _scale == Vec2{1, 1}) return {{1, 0}, {0, 1}, _rect.position + _shift};
	return Transform::from(shown_origin(_rect.position), _rotation, _scale);
}

void Control::set_local_transform(const Transform& transform) {
	_rotation = transform.rotation();
	_scale = transform.scale();
	moved();
	set_local_position(transform.origin);
}

void Control::set_local_position(Vec2 origin) { set_position(origin - shown_origin({})); }

void Control::set_rotation(double radians) {
	_rotation = radians;
	moved();
}

void Control::set_scale(Vec2 scale) {
	_scale = scale;
	moved();
}

void Control::set_pivot(Vec2 shares) {
	_pivot = shares;
	moved();
}

void Control::set_shift(Vec2 shift) {
	_shift = shift;
	moved();
}

// Larger than the control, since shadows and outlines reach beyond its edges.
std::optional<Rect> Control::drawn_area() const { return Rect{{}, given_size()}.grown(12); }

std::optional<Rect> Control::children_clip() const {
	return clips ? std::optional(Rect{{}, given_size()}) : std::nullopt;
}

// --- Ignoring presses on controls that have just appeared

void Control::meaning_changed() {
	if (in_tree()) count_as_just_shown();
}

bool Control::is_new_since(double player_time) const {
	for (const Node* node = this; node; node = node->parent())
		if (node->shown_since() > player_time) return true;
	return false;
}

bool Control::takes_presses() const {
	const double now = tree()->player_time();
	for (const Node* node = this; node; node = node->parent()) {
		auto control = object_cast<const Control>(node);
		if (now - node->shown_since() < std::max(press_after, control ? control->press_after : 0)) return false;
	}
	return true;
}

// --- Focus

bool Control::has_focus() const { return in_tree() && tree()->layout().focus() == this; }

void Control::take_focus() {
	if (in_tree()) tree()->layout().set_focus(this);
}

void Control::give_up_focus() {
	if (has_focus()) tree()->layout().set_focus(nullptr);
}
