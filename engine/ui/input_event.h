#pragma once
#include "engine/core/id.h"
#include "engine/core/math.h"

// One input event: a step of a touch or mouse gesture, a turn of the wheel, a key, or typed text. Touch and mouse use
// the same kinds of events; `touch` says which of the two it is.
class InputEvent {
public:
	enum class Kind : std::uint8_t { Press, Move, Release, Wheel, KeyDown, KeyUp, Text };
	Kind kind = Kind::Move;
	bool touch = false;
	int finger = 0;        // number of the finger; the first one is 0
	Vec2 position, motion; // design pixels of the view
	Vec2 velocity;         // design pixels a second
	Vec2 window_position, window_motion, window_velocity;
	Vec2 local, local_motion;  // position and motion in the coordinates of the control that gets the event
	Vec2 wheel;                // notches; up and right are positive
	std::uint32_t buttons = 0; // buttons that are held down: bit 0 left, 1 right, 2 middle
	int button = 0;            // number of the button that was pressed or released
	Id key;                    // such as "Escape", "A"
	bool repeat = false;
	std::string text; // what was typed

	bool pointer() const { return kind <= Kind::Wheel; }
	// Whether this is a touch or the left mouse button.
	bool main_button() const { return button == 0; }

	// Code that uses an event calls handle(). Others that get the event later check handled().
	bool handled() const { return _handled; }
	void handle() { _handled = true; }

private:
	bool _handled = false;
};
