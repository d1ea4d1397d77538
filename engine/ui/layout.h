#pragma once
#include "engine/core/object.h"

class Control;
class InputEvent;
class Keys;
class Node;
class Pointer;
class Tree;

// Places the changed controls of a tree once in each frame, and passes input events to controls.
class Layout : public Object {
public:
	explicit Layout(Tree& tree);
	~Layout() override;

	// Called once a frame: updates all rectangles, then emits `resized` for controls whose size has changed.
	void update();
	// Only updates all rectangles, without emitting signals. Called when a rectangle is read between two updates.
	void settle() {
		if (!_queue.empty() && !_placing) place();
	}
	// Called after Node::input(). Gives an event to the controls under the pointer, topmost first, or a key to the
	// control with the focus. Events that no control has handled go to Node::late_input().
	void input(InputEvent& event);

	// The control that gets keys and typed text; null if there is none.
	Control* focus() const { return _focus.get(); }
	void set_focus(Control* control);

	Pointer& pointer() { return *_pointer; }
	Keys& keys() { return *_keys; }

	// --- For controls
	void renew_later(Control& control);
	void tell_resized(Control& control);
	// Call this when the size of the screen, or of a view with controls below it, has changed.
	void room_changed(Node& top);

private:
	struct Waiting {
		int depth;
		Ref<Control> control;
	};
	void place();
	void place_round();

	Tree& _tree;
	std::unique_ptr<Pointer> _pointer;
	std::unique_ptr<Keys> _keys;
	Ref<Control> _focus;
	std::vector<Waiting> _queue, _round;
	std::vector<Ref<Control>> _resized;
	bool _placing = false;
};
