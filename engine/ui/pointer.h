#pragma once
#include "engine/core/math.h"
#include "engine/core/object.h"

class Control;
class InputEvent;
class ScrollBox;
class Tree;

// Finds out which controls a touch or the mouse means, and gives each gesture to those that got its press.
class Pointer {
public:
	explicit Pointer(Tree& tree) : _tree(tree) {}
	void handle(InputEvent& event);

	// All controls that could take the pointer at a place of the view, topmost first. They are not asked.
	std::vector<Control*> controls_at(Vec2 place);
	// Is this finger still down, or the mouse? For nodes that follow gestures by themselves: nobody tells them of a
	// release while a pause stops them.
	bool held(int finger, bool touch = true) const;
	bool idle() const { return _gestures.empty(); } // no finger is down, and no mouse button
	// What fingers are doing just now comes to nothing: something has come in between.
	void cut_short();
	// For controls that enter the tree.
	void add(Control& control);

private:
	struct Hit {
		Ref<Control> control;
		int layer, z;
		double distance; // 0 inside of it
	};
	struct Gesture {
		bool touch;
		int finger;
		Vec2 start;
		double began;                     // in the player's time
		Ref<Control> target;              // what lies on top there
		std::vector<Ref<Control>> owners; // those that have got the press
		Ref<ScrollBox> scrolled;
		bool taken = false; // by whoever got the press; nobody after them gets anything
	};

	static void lose(Gesture& gesture);
	void press(InputEvent& event);
	void move(InputEvent& event);
	void release(InputEvent& event);
	void wheel(InputEvent& event);
	void hover(const InputEvent& event);
	// Asks the controls under the pointer in turn, until one takes the event.
	struct Asked {
		Ref<Control> topmost; // also one that takes no press yet
		std::vector<Ref<Control>> told;
	};
	Asked ask(InputEvent& event);
	bool repeats_last_tap(const InputEvent& event) const;
	void tell_owners(Gesture& gesture, InputEvent& event);
	void scroll(Gesture& gesture, InputEvent& event);
	static void tell(Control& control, InputEvent& event);

	static void turn_list(Control& control, InputEvent& event);
	std::vector<Hit> find(Vec2 place);
	static std::optional<Hit> meet(Control& control, Vec2 place);
	Gesture* gesture_of(const InputEvent& event);

	Tree& _tree;
	std::vector<Ref<Control>> _controls;
	std::vector<Gesture> _gestures;
	std::vector<Ref<Control>> _hovered;
	struct Tap {
		Vec2 place;
		Ref<Control> target;
		double end; // in the player's time
	};
	std::optional<Tap> _last_tap;
};
