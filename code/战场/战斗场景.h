#pragma once

class Node;
class Node2D;

// Implemented by the root of every scene in which a run is played. Others recognise such a scene by it.
class 战斗场景 {
public:
	virtual ~战斗场景() = default;
	virtual Node2D* 获取主角色() = 0; // the hero who walks in front; null if he is gone
	virtual Node* 获取主视口窗() = 0; // what lies over the battle: bars, buttons, panels
};
