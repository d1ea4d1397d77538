#pragma once
#include "engine/core/math.h"
#include "engine/core/object.h"

class Control;
class InputEvent;
class ScrollBox;
class Tree;

// Passes touch and mouse events to controls. The controls that get the press also get all later events of the same
// gesture.
class Pointer {
public:
	explicit Pointer(Tree& tree) : _tree(tree) {}
	void handle(InputEvent& event);

	// Returns all controls at a place of the view that could get pointer events, topmost first.
	std::vector<Control*> controls_at(Vec2 place);
	// Whether this finger is still down. If `touch` is false: whether any mouse button is still down. A node that
	// tracks gestures itself can call this after a pause, to find out whether it has missed a release.
	bool held(int finger, bool touch = true) const;
	bool idle() const { return _gestures.empty(); } // true if no finger and no mouse button is down
	// Ends all current gestures without an effect. Controls get pointer_lost() instead of a release.
	void cut_short();
	// Called by controls when they enter the tree.
	void add(Control& control);

private:
	struct Hit {
		Ref<Control> control;
		int layer, z;
		double distance; // distance from the place to the control's edge; 0: inside
	};
	struct Gesture {
		bool touch;
		int finger;
		Vec2 start;
		double began;                     // the time of the press, by Tree::player_time()
		Ref<Control> target;              // the topmost control at `start`
		std::vector<Ref<Control>> owners; // the controls that got the press and so get the later events
		Ref<ScrollBox> scrolled;
		bool taken = false; // the press was handled, so all later events of the gesture are marked as handled
	};

	static void lose(Gesture& gesture);
	void press(InputEvent& event);
	void move(InputEvent& event);
	void release(InputEvent& event);
	void wheel(InputEvent& event);
	void hover(const InputEvent& event);
	// Sends an event to the controls under the pointer, one after the other, until one handles it.
	struct Asked {
		Ref<Control> topmost; // also set if this control does not accept presses yet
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
		double end; // the time of the release, by Tree::player_time()
	};
	std::optional<Tap> _last_tap;
};
