#pragma once
#include "engine/system/random.h"
#include "tools/src/monkey/hands.h"
#include "tools/src/monkey/purse.h"

class TallWindow;

// Plays at random, most often with a control that is on the screen.
class Monkey {
public:
	Monkey(Tree& tree, Hands& hands, Random& random, Vec2& window)
	    : _tree(tree), _hands(hands), _random(random), _window(window) {}
	void frame(double delta);
	bool leaves() const { return _leaves; } // true once the monkey has decided to kill the program

private:
	void tap_control();
	void tap_quickly();
	void tap_twice();
	void tap_anywhere();
	void hold_control();
	void drag_to_control();
	void drag_anywhere();
	void use_mouse();
	void pinch();
	void use_two_fingers();
	void press_key();
	void type();
	void turn_wheel();
	void resize();
	void look_away();
	void watch();
	void leave() { _leaves = true; }

	struct Habit {
		double weight;
		void (Monkey::*act)();
	};
	static const Habit habits[];

	// Two quick taps on the same button. Only one of them may cost anything.
	struct TwoTaps {
		double second, end; // player's time of the second tap, and of the check of what both taps cost
		std::string on;
		Ref<Node> scene;
		Purse before;
		std::optional<Purse> between;
	};
	void watch_two_taps();

	Control* any_control();
	Vec2 anywhere();

	Tree& _tree;
	Hands& _hands;
	Random& _random;
	Vec2& _window; // the window's size, in design pixels
	double _rest = 0;
	std::optional<TwoTaps> _two_taps;
	bool _leaves = false;
};
