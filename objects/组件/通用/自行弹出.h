#pragma once
#include "engine/time/task.h"
#include "engine/tree/node.h"

// What nobody has asked for opens one at a time, and never into something that the player is just doing. So each such
// panel asks here whether it may open, and waits here for its turn.

// Where panels open by themselves: the HUD of a battle, the camp.
class 弹出场所 {
public:
	virtual ~弹出场所() = default;
	// Another panel than this one is open there, or coming, and must not be covered.
	virtual bool 被占用(const Node& 面板) const = 0;
};

bool 弹出处被占用(const Node& 面板);
// Nor may it open under a finger, or where a loading page or an ending covers the scene.
bool 可自行弹出(const Node& 面板);
Task<> 轮到自行弹出(Ref<Node> 面板);
