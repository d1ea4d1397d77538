#pragma once
#include "engine/core/object.h"

class Control;
class InputEvent;
class Keys;
class Node;
class Pointer;
class Tree;

// Places the controls of a tree once a frame where something changed, and hands events to them.
class Layout : public Object {
public:
	explicit Layout(Tree& tree);
	~Layout() override;

	// Once a frame: brings all rectangles up to date, and then tells those that have another size than before.
	void update();
	// The first half of it, for whoever asks for a rectangle earlier: nobody's code runs in it.
	void settle() {
		if (!_queue.empty() && !_placing) place();
	}
	// After the raw hooks: the control under the pointer, topmost first. An event that is not handled after that is
	// left for whoever wants what nobody took.
	void input(InputEvent& event);

	// The control that gets keys and typed text; null for none.
	Control* focus() const { return _focus.get(); }
	void set_focus(Control* control);

	Pointer& pointer() { return *_pointer; }
	Keys& keys() { return *_keys; }

	// --- For controls
	void renew_later(Control& control);
	void tell_resized(Control& control);
	// The screen, or a view below which controls stand, has another size.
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
