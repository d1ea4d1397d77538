#pragma once
#include "engine/core/id.h"
#include "engine/core/math.h"

// One step of a gesture, one key or one wheel turn. Touch and mouse are one stream; `touch` tells them apart.
class InputEvent {
public:
	enum class Kind : std::uint8_t { Press, Move, Release, Wheel, KeyDown, KeyUp, Text };
	Kind kind = Kind::Move;
	bool touch = false;
	int finger = 0;        // index of the touch
	Vec2 position, motion; // design pixels of the view
	Vec2 velocity;         // design pixels a second
	Vec2 window_position, window_motion, window_velocity;
	Vec2 local, local_motion;  // the same in the coordinates of the control that is being asked
	Vec2 wheel;                // notches; up and right are positive
	std::uint32_t buttons = 0; // held: bit 0 left, 1 right, 2 middle
	int button = 0;            // the one pressed or released
	Id key;                    // such as "Escape", "A"
	bool repeat = false;
	std::string text; // what was typed

	bool pointer() const { return kind <= Kind::Wheel; }
	// The left button or a touch: what a tap is made of.
	bool main_button() const { return button == 0; }

	// Any stage may take the event; later ones see that it is taken.
	bool handled() const { return _handled; }
	void handle() { _handled = true; }

private:
	bool _handled = false;
};
