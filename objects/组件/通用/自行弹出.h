#pragma once
#include "engine/time/task.h"
#include "engine/tree/node.h"

// Panels that open without the player's request open one at a time, and never while he is doing something. Each such
// panel asks here whether it may open, and waits here for its turn.

// A place where panels open by themselves: the HUD of a battle, the camp.
class 弹出场所 {
public:
	virtual ~弹出场所() = default;
	// Whether another panel than `面板` is open or about to open there.
	virtual bool 被占用(const Node& 面板) const = 0;
};

bool 弹出处被占用(const Node& 面板);
// True if no other panel is in the way, no finger is on the screen, and neither a loading page nor an ending covers the
// scene.
bool 可自行弹出(const Node& 面板);
Task<> 轮到自行弹出(Ref<Node> 面板);
