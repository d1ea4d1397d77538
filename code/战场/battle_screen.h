#pragma once
#include "code/战场/战斗场景.h"
#include "engine/tree/canvas_node.h"

class PackedScene;

// The root of the scene in which a run is played. The warrior is part of the scene. The ranger is added when the scene
// begins, before the run itself begins.
class BattleScreen : public Node, public 战斗场景 {
public:
	// These two functions cache the node that they have found. If it is gone, they search for it again.
	Node* 获取主视口窗() override;
	Node2D* 获取主角色() override;

	std::string 主视口窗路径 = "主视口窗", 主角色路径 = "中心点/物理中心点/战士1";
	Ref<Node2D> 角色父节点, 战士角色;
	Res<PackedScene> 游侠角色场景;
	Vec2 游侠生成偏移{-344, -16}; // the ranger's starting place, relative to the warrior

	void ready() override;
	void exit() override;
	FIELDS(BattleScreen, Node, 主视口窗路径, 主角色路径, 角色父节点, 战士角色, 游侠角色场景, 游侠生成偏移)

private:
	std::vector<Id> 获取本次出战角色() const;
	bool 新局游侠资格有效() const;
	void 生成本局游侠();

	Ref<Node> _主视口窗;
	Ref<Node2D> _主角色;
};
