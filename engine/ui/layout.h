#pragma once
#include "engine/std.h"

class InputEvent;
class Tree;

// Places the controls of a tree once a frame where something changed, and hands pointer events to them.
class Layout {
public:
	explicit Layout(Tree& tree);
	~Layout();
	void update();
	// After the raw hooks: the control under the pointer, topmost first, then what nobody took.
	void input(InputEvent& event);
};
