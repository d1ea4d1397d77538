#pragma once

class Node;
class Node2D;

// Implemented by the root of every scene in which a run is played, so that other code can recognise such a scene.
class 战斗场景 {
public:
	virtual ~战斗场景() = default;
	virtual Node2D* 获取主角色() = 0; // the hero who walks in front; null if he is gone
	virtual Node* 获取主视口窗() = 0; // the window over the battle with its bars, buttons and panels
};
