#pragma once
#include "tools/src/monkey/logbook.h"
#include "tools/src/shot/pointer_script.h"

class Control;

// The fingers, the mouse and the keys with which the monkey and the seeker play: they only send events. Everything that
// they do is written into the logbook.
class Hands {
public:
	Hands(Tree& tree, Logbook& book) : _tree(tree), _book(book) {}

	void tap(Vec2 at, double hold = 0.06) { drag(at, at, hold, 0); }
	void tap(Control& control, double hold = 0.06);
	void drag(Vec2 from, Vec2 to, double hold, double length, int finger = 0, double later = 0);
	void mouse_drag(Vec2 from, Vec2 to, double length);
	void key(std::string_view name);
	void type(std::string text);
	void turn_wheel(Vec2 at, double notches);
	void note(const std::string& what);

	bool busy() const { return !_fingers.idle(); }
	void frame(double delta); // call before each frame of the tree

	// --- Controls on the screen
	// All visible controls that take taps, in the tree's order. Disabled buttons are left out.
	std::vector<Control*> controls() const;
	// Whether a tap on the control's middle reaches the control, and not something that lies above it.
	bool reaches(const Control& control) const;
	static Vec2 middle(const Control& control);

private:
	Tree& _tree;
	Logbook& _book;
	PointerScript _fingers;
	double _time = 0;
};
