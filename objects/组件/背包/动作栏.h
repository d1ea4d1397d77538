#pragma once
#include "engine/ui/boxes.h"

// A few buttons that pop up beside what was tapped.
class 动作栏 : public Panel {
public:
	// The place on the screen beside which it stands; it is moved so that all of it can be seen.
	void 弹出(Vec2 位置);
	void 收回(bool 立即 = false);
	FIELDS(动作栏, Panel)
};
