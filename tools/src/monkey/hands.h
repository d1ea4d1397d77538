#pragma once
#include "tools/src/monkey/logbook.h"
#include "tools/src/shot/pointer_script.h"

class Control;

// What the monkey and the seeker reach the game with: fingers, a mouse and keys, as events only. All that they do
// stands in the book.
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
	void frame(double delta); // before each frame of the tree

	// --- What they find on the screen
	// Everything that takes taps where it is to be seen, in the tree's order. Disabled buttons don't.
	std::vector<Control*> controls() const;
	// Is it the one that a finger on its middle means?
	bool reaches(const Control& control) const;
	static Vec2 middle(const Control& control);

private:
	Tree& _tree;
	Logbook& _book;
	PointerScript _fingers;
	double _time = 0;
};
