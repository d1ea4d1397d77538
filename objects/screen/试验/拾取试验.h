#pragma once
#include "code/战场/战斗场景.h"
#include "code/掉落/场景物品接收者.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

// Shows what enemies leave behind: again and again an enemy dies, coins and items burst out of it, fly to the hero and
// are counted. The screen itself receives the items, until its few cells are full.
class 拾取试验 : public Node2D, public 战斗场景, public 场景物品接收者 {
public:
	Res<PackedScene> 敌人场景;
	Vec2 敌人位置;
	double 间隔 = 3;
	Ref<Node2D> 英雄;
	Ref<Node> 背包格; // its children are the cells, each with a picture box

	Node2D* 获取主角色() override { return 英雄.get(); }
	Node* 获取主视口窗() override { return nullptr; }
	场景物品预留 请求接收场景物品(const Res<物品定义>& 物品, Node& 场景物品) override;
	bool 完成接收场景物品(int 预留标识) override;
	void 取消接收场景物品(int 预留标识) override {}

	void enter() override;
	void ready() override;
	FIELDS(拾取试验, Node2D, 敌人场景, 敌人位置, 间隔, 英雄, 背包格)

private:
	Task<> 陆续击败();
	std::vector<Res<物品定义>> _物品;
};
