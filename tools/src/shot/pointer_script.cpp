#include "tools/src/shot/pointer_script.h"
#include "engine/ui/input_event.h"

bool PointerScript::add_press(const char* text) {
	Gesture gesture{.length = press_time};
	int read = 0;
	std::sscanf(text, "%lf,%lf@%lf%n", &gesture.from.x, &gesture.from.y, &gesture.start, &read);
	gesture.to = gesture.from;
	return read > 0 && add(gesture, text + read);
}

bool PointerScript::add_drag(const char* text) {
	Gesture gesture{.length = drag_time};
	int read = 0;
	std::sscanf(text, "%lf,%lf,%lf,%lf@%lf%n", &gesture.from.x, &gesture.from.y, &gesture.to.x, &gesture.to.y,
	            &gesture.start, &read);
	return read > 0 && add(gesture, text + read);
}

bool PointerScript::add_pinch(const char* text) {
	Vec2 middle;
	double from = 0, to = 0, start = 0;
	int read = 0;
	std::sscanf(text, "%lf,%lf,%lf,%lf@%lf%n", &middle.x, &middle.y, &from, &to, &start, &read);
	for (int finger = 0; finger < 2; finger++) {
		const Vec2 side{finger ? 0.5 : -0.5, 0};
		Gesture gesture{middle + side * from, middle + side * to, start, pinch_time, 0, true, finger};
		if (read == 0 || !add(gesture, text + read)) return false;
	}
	return true;
}

bool PointerScript::add(Gesture gesture, const char* rest) {
	if (*rest && std::sscanf(rest, "+%lf", &gesture.hold) != 1) return false;
	_gestures.push_back(gesture);
	return true;
}

void PointerScript::play(Tree& tree, double time, double window_scale) {
	auto send = [&](const Gesture& gesture, InputEvent::Kind kind, Vec2 place, bool held) {
		Vec2& before = _places[gesture.finger];
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		event->touch = gesture.touch;
		event->finger = gesture.finger;
		event->position = place;
		event->motion = place - before;
		event->velocity = event->motion * 60;
		event->window_position = place * window_scale;
		event->window_motion = event->motion * window_scale;
		event->buttons = held ? 1 : 0;
		before = place;
		tree.push_input(std::move(event));
	};
	for (Gesture& gesture : _gestures) {
		if (time < gesture.start) continue;
		if (!gesture.pressed) {
			gesture.pressed = true;
			if (gesture.touch)
				_places[gesture.finger] = gesture.from;
			else
				send(gesture, InputEvent::Kind::Move, gesture.from, false);
			send(gesture, InputEvent::Kind::Press, gesture.from, true);
			continue;
		}
		double share = (time - gesture.start - gesture.hold) / gesture.length;
		Vec2 place = lerp(gesture.from, gesture.to, std::clamp(share, 0.0, 1.0));
		if (place != _places[gesture.finger]) send(gesture, InputEvent::Kind::Move, place, true);
		if (share < 1) continue;
		gesture.released = true;
		send(gesture, InputEvent::Kind::Release, place, false);
	}
	std::erase_if(_gestures, [](auto& gesture) { return gesture.released; });
}
