#pragma once
#include "engine/tree/tree.h"

// Presses and drags at given times. Places are in design pixels of the view.
class PointerScript {
public:
	struct Gesture {
		Vec2 from, to;
		double start, length;
		double hold = 0; // seconds for which the finger rests before it moves
		bool touch = false;
		int finger = 0; // below most_fingers
		bool pressed = false, released = false;
	};
	static constexpr int most_fingers = 4;
	void add(const Gesture& gesture) { _gestures.push_back(gesture); }
	bool idle() const { return _gestures.empty(); }
	// A press is written as "X,Y@T", a drag as "X1,Y1,X2,Y2@T". With "+HOLD" at the end, the finger rests for HOLD
	// seconds before it leaves or moves. Returns false for any other text.
	bool add_press(const char* text);
	bool add_drag(const char* text);
	// "X,Y,FROM,TO@T": two fingers around X,Y, which move from the distance FROM to the distance TO.
	bool add_pinch(const char* text);
	// Call before each frame. Sends the events that are due.
	void play(Tree& tree, double time, double window_scale);

private:
	static constexpr double press_time = 0.1, drag_time = 0.35, pinch_time = 0.5;
	bool add(Gesture gesture, const char* rest);
	std::vector<Gesture> _gestures;
	Vec2 _places[most_fingers];
};
