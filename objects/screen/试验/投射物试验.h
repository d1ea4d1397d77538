#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class PackedScene;
class 战斗者;

// Shoots one projectile after another, to show how they fly, hit and lie on the ground.
class 投射物试验 : public Node2D {
public:
	std::vector<Res<PackedScene>> 弹药;
	Res<PackedScene> 尾迹;
	Ref<Node2D> 射手;
	Ref<战斗者> 靶子;
	double 间隔 = 0.7;

	void enter() override;
	void ready() override;
	FIELDS(投射物试验, Node2D, 弹药, 尾迹, 射手, 靶子, 间隔)

private:
	Task<> 陆续射击();
	void 射击(const Res<PackedScene>& 场景);
};
