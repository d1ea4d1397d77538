#include "engine/ui/pointer.h"
#include "engine/draw/view.h"
#include "engine/tree/ordered_nodes.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_box.h"

void Pointer::add(Control& control) { _controls.push_back(control); }

void Pointer::handle(InputEvent& event) {
	switch (event.kind) {
	case InputEvent::Kind::Press: return press(event);
	case InputEvent::Kind::Move: return move(event);
	case InputEvent::Kind::Release: return release(event);
	case InputEvent::Kind::Wheel: return wheel(event);
	default: return;
	}
}

// --- Gestures

Pointer::Gesture* Pointer::gesture_of(const InputEvent& event) {
	auto found =
	    std::ranges::find_if(_gestures, [&](auto& it) { return it.touch == event.touch && it.finger == event.finger; });
	return found == _gestures.end() ? nullptr : &*found;
}

bool Pointer::held(int finger, bool touch) const {
	return std::ranges::any_of(_gestures,
	                           [=](auto& it) { return it.touch == touch && (!touch || it.finger == finger); });
}

void Pointer::press(InputEvent& event) {
	if (auto gesture = gesture_of(event)) {
		// If another mouse button is held down already, this press belongs to the same gesture.
		bool held_already = !event.touch && event.buttons & ~(1u << event.button);
		if (held_already) return tell_owners(*gesture, event);
		lose(*gesture); // the old gesture is still open because the system did not report its end
		_gestures.erase(_gestures.begin() + (gesture - _gestures.data()));
	}
	Gesture gesture{event.touch, event.finger, event.position, _tree.player_time(), {}, {}, {}};
	Ref<Control> typing = _tree.layout().focus();
	if (repeats_last_tap(event)) event.handle();
	if (!event.handled()) {
		auto [topmost, told] = ask(event);
		gesture.target = topmost;
		gesture.owners = std::move(told);
	}
	if (gesture.target) gesture.scrolled = ScrollBox::caught(*gesture.target);
	gesture.taken = event.handled();
	// A press outside of the focused text field ends typing, unless it was refused.
	const bool refused = gesture.taken && gesture.owners.empty();
	if (typing && !refused && typing == _tree.layout().focus() &&
	    std::ranges::find(gesture.owners, typing) == gesture.owners.end())
		_tree.layout().set_focus(nullptr);
	_gestures.push_back(std::move(gesture));
}

// Whether this press is the second tap of a double tap whose first tap has made its control vanish. Such a press
// must not reach the control that now lies there.
bool Pointer::repeats_last_tap(const InputEvent& event) const {
	constexpr double trembling = Button::least_touch / 2;
	if (!_last_tap || _tree.player_time() - _last_tap->end >= Control::usual_wait) return false;
	if (event.position.distance_to(_last_tap->place) > trembling) return false;
	auto target = _last_tap->target.get();
	return !target || !target->visible_in_tree();
}

// Ends a gesture for all its controls. The gesture stays in the list until the finger is lifted, since this function
// may be called during one of the gesture's events.
void Pointer::lose(Gesture& gesture) {
	for (auto& owner : gesture.owners)
		if (auto control = std::exchange(owner, nullptr).get()) control->pointer_lost();
	if (auto list = std::exchange(gesture.scrolled, nullptr).get()) list->end_drag();
}

void Pointer::cut_short() {
	for (auto& gesture : _gestures) lose(gesture);
}

void Pointer::move(InputEvent& event) {
	if (auto gesture = gesture_of(event)) {
		scroll(*gesture, event);
		return tell_owners(*gesture, event);
	}
	hover(event);
	if (!event.handled()) ask(event);
}

void Pointer::release(InputEvent& event) {
	auto gesture = gesture_of(event);
	if (!gesture) return;
	bool over = event.touch || !event.buttons;
	if (auto list = gesture->scrolled.get(); list && over) {
		list->end_drag();
		event.handle();
	}
	tell_owners(*gesture, event);
	if (!over) return;
	if (!gesture->owners.empty()) _last_tap = {gesture->start, gesture->target, _tree.player_time()};
	_gestures.erase(_gestures.begin() + (gesture - _gestures.data()));
	hover(event);
}

void Pointer::tell_owners(Gesture& gesture, InputEvent& event) {
	for (auto& owner : gesture.owners) {
		Control* control = owner.get();
		if (!control || !control->in_tree()) continue;
		// If the control has appeared or changed its meaning since the finger came down, it must ignore the release. So
		// mark the event as handled.
		const bool lifts = event.kind == InputEvent::Kind::Release;
		if (lifts && gesture.taken && control->is_new_since(gesture.began)) event.handle();
		if (control->runs())
			tell(*control, event);
		else
			control->pointer_lost();
	}
	if (gesture.taken) event.handle();
}

// Scrolls the list around the pressed control when a drag is long enough. The control still gets all events of the
// gesture, but marked as handled.
void Pointer::scroll(Gesture& gesture, InputEvent& event) {
	if (!gesture.scrolled) {
		if (event.handled()) return;
		Control* control = gesture.target.get();
		if (!control || !control->in_tree() || control->keeps_drags()) return;
		gesture.scrolled = ScrollBox::around(*control, event.position - gesture.start);
		if (!gesture.scrolled) return;
		gesture.scrolled->begin_drag();
	}
	// Convert to the list's coordinates, so that the content follows the finger even where it is drawn smaller.
	gesture.scrolled->drag(gesture.scrolled->from_screen(event.position) -
	                       gesture.scrolled->from_screen(event.position - event.motion));
	event.handle();
}

void Pointer::wheel(InputEvent& event) {
	if (!event.handled()) ask(event);
}

Pointer::Asked Pointer::ask(InputEvent& event) {
	Asked asked;
	for (auto& hit : find(event.position)) {
		if (event.handled()) break;
		Ref<Control> control = hit.control;
		if (!control || !control->in_tree()) continue;
		// A control that is stopped by a pause gets no events, but still keeps them from the controls beneath it.
		bool stops = control->pointer_mode == PointerMode::Stop;
		if (control->runs()) {
			if (!asked.topmost) asked.topmost = control;
			if (event.kind == InputEvent::Kind::Press && !control->takes_presses()) {
				event.handle();
				break;
			}
			asked.told.push_back(control);
			tell(*control, event);
			if (event.kind == InputEvent::Kind::Wheel && !event.handled() && control) turn_list(*control, event);
		}
		if (stops) event.handle();
	}
	return asked;
}

void Pointer::turn_list(Control& control, InputEvent& event) {
	constexpr double far = 1e6;
	auto list = ScrollBox::around(control, event.wheel * far);
	// If no list scrolls in the wheel's direction, try one that scrolls sideways.
	if (!list) list = ScrollBox::around(control, {event.wheel.y * far, 0});
	if (!list) return;
	list->turn(event.wheel);
	event.handle();
}

void Pointer::tell(Control& control, InputEvent& event) {
	event.local = control.from_screen(event.position);
	event.local_motion = event.local - control.from_screen(event.position - event.motion);
	RunningCode code(control);
	control.pointed(event);
	if (code.owner) control.pointer(event);
}

// --- Hovering of the mouse over controls

void Pointer::hover(const InputEvent& event) {
	if (event.touch) return;
	std::vector<Ref<Control>> under;
	for (auto& hit : find(event.position)) {
		if (hit.distance > 0) continue;
		if (hit.control->runs()) under.push_back(hit.control);
		if (hit.control->pointer_mode == PointerMode::Stop) break;
	}
	if (under == _hovered) return;
	auto tell_missing = [](const std::vector<Ref<Control>>& of, const std::vector<Ref<Control>>& in,
	                       Signal<> Control::*signal) {
		for (auto& control : of) {
			if (!control || std::ranges::find(in, control) != in.end()) continue;
			RunningCode code(control);
			(control.get()->*signal)();
		}
	};
	auto before = std::exchange(_hovered, under);
	tell_missing(before, under, &Control::mouse_left);
	tell_missing(under, before, &Control::mouse_entered);
}

// --- Finding controls

std::vector<Control*> Pointer::controls_at(Vec2 place) {
	_tree.layout().settle();
	std::vector<Control*> found;
	for (auto& hit : find(place)) found.push_back(hit.control.get());
	return found;
}

std::vector<Pointer::Hit> Pointer::find(Vec2 place) {
	std::vector<Hit> hits;
	std::erase_if(_controls, [&](auto& it) {
		Control* control = it.get();
		if (!control) return true;
		if (control->tree() != &_tree) {
			if (control->_listed_in == &_tree) control->_listed_in = nullptr;
			return true;
		}
		if (control->pointer_mode != PointerMode::Ignore)
			if (auto hit = meet(*control, place)) hits.push_back(*hit);
		return false;
	});
	// Small controls also react to touches beside their edges. If a touch is in reach of several controls, only the
	// nearest one gets it.
	double nearest = std::numeric_limits<double>::infinity();
	for (auto& hit : hits)
		if (hit.control->reach() > 0) nearest = std::min(nearest, hit.distance);
	std::erase_if(hits, [nearest](auto& hit) { return hit.distance > nearest; });
	std::ranges::sort(hits, [](const Hit& a, const Hit& b) {
		if (a.layer != b.layer) return a.layer > b.layer;
		return a.z != b.z ? a.z > b.z : OrderedNodes::before(*b.control, *a.control);
	});
	return hits;
}

std::optional<Pointer::Hit> Pointer::meet(Control& control, Vec2 place) {
	if (!control.visible_in_tree() || control.world_transform().determinant() == 0) return {};
	Vec2 size = control.size(), at = control.from_screen(place);
	Vec2 beside{std::max({-at.x, at.x - size.x, 0.0}), std::max({-at.y, at.y - size.y, 0.0})};
	double distance = std::max(beside.x, beside.y), reach = control.reach();
	if (distance > reach || (reach == 0 && !Rect{{}, size}.contains(at))) return {};

	Hit hit{control, 0, 0, distance};
	bool z_counts = true;
	auto add_z = [&](const CanvasNode& node) {
		if (z_counts) hit.z += node.z;
		z_counts &= node.z_relative;
	};
	add_z(control);
	for (Node* node = control.parent(); node; node = node->parent()) {
		if (auto canvas = dynamic_cast<CanvasNode*>(node)) {
			auto clip = canvas->children_clip();
			if (clip && !clip->contains(canvas->from_screen(place))) return {};
			add_z(*canvas);
		} else if (auto layer = dynamic_cast<Layer*>(node)) {
			if (dynamic_cast<View*>(layer)) return {}; // controls in a view get no pointer events
			hit.layer = layer->layer;
			break;
		}
	}
	return hit;
}
