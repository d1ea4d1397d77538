#pragma once

class Node;
class Node2D;

// The root of a scene in which a run is played offers it; by that others know such a scene.
class 战斗场景 {
public:
	virtual ~战斗场景() = default;
	virtual Node2D* 获取主角色() = 0; // who walks in front; null when he is gone
	virtual Node* 获取主视口窗() = 0; // what lies over the battle: bars, buttons, panels
};
