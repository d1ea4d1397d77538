/*
 * Plays input into a tree as if somebody used the game, and notes each action with its time. Drags
 * are only queued in `_fingers` and advance when `frame` is called; keys, text and the wheel are
 * pushed into the tree at once. `controls` and `reaches` help to choose a target, and both judge a
 * control by its middle, the point that `tap` aims at.
 */
#include "tools/src/monkey/hands.h"
#include "engine/system/text.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"

namespace {
constexpr double window_scale = 2; // window pixels for each design pixel
}

// --- Taps, drags and keys

void Hands::tap(Control& control, double hold) {
	note("means " + control.path());
	tap(middle(control), hold);
}

void Hands::drag(Vec2 from, Vec2 to, double hold, double length, int finger, double later) {
	note(formatted("finger %d from %.0f,%.0f to %.0f,%.0f, rests %.2f s, moves %.2f s", finger, from.x, from.y, to.x,
	               to.y, hold, length));
	// The drag starts `later` seconds from now, and a length of 0 becomes 0.01 s.
	_fingers.add({from, to, _time + later, std::max(length, 0.01), hold, true, finger});
}

void Hands::mouse_drag(Vec2 from, Vec2 to, double length) {
	note(formatted("mouse from %.0f,%.0f to %.0f,%.0f in %.2f s", from.x, from.y, to.x, to.y, length));
	_fingers.add({from, to, _time, std::max(length, 0.01)});
}

void Hands::key(std::string_view name) {
	note("key " + std::string(name));
	// Both events are pushed in the same call, so no game time passes between press and release.
	for (auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		event->key = Id(name);
		_tree.push_input(std::move(event));
	}
}

void Hands::type(std::string text) {
	note("types " + text);
	auto event = std::make_unique<InputEvent>();
	event->kind = InputEvent::Kind::Text;
	event->text = std::move(text);
	_tree.push_input(std::move(event));
}

void Hands::turn_wheel(Vec2 at, double notches) {
	note(formatted("wheel at %.0f,%.0f by %.0f", at.x, at.y, notches));
	auto event = std::make_unique<InputEvent>();
	event->kind = InputEvent::Kind::Wheel;
	event->position = at;
	// The event carries both positions: 10,20 in the design is 20,40 in the window.
	event->window_position = at * window_scale;
	event->wheel = {0, notches};
	_tree.push_input(std::move(event));
}

void Hands::note(const std::string& what) { _book.write(formatted("%.2f ", _time) + what); }

void Hands::frame(double delta) {
	// The clock advances first, so the fingers are played up to the end of this frame.
	_time += delta;
	_fingers.play(_tree, _time, window_scale);
}

// --- Controls on the screen

std::vector<Control*> Hands::controls() const {
	std::vector<Control*> found;
	const Rect screen{{}, _tree.view_size()};
	_tree.root().each([&](Node& node) {
		auto control = dynamic_cast<Control*>(&node);
		if (!control || control->pointer_mode == PointerMode::Ignore || !control->visible_in_tree()) return;
		auto button = dynamic_cast<Button*>(control);
		// A disabled button is left out, and so is a control that is partly visible but has its
		// middle off the screen.
		if (control->runs() && !(button && button->disabled()) && screen.contains(middle(*control)))
			found.push_back(control);
	});
	return found;
}

// False if another control comes first at that point, even if it is a child of this one.
bool Hands::reaches(const Control& control) const {
	auto there = _tree.layout().pointer().controls_at(middle(control));
	return !there.empty() && there.front() == &control;
}

Vec2 Hands::middle(const Control& control) { return control.screen_rect().center(); }
