#pragma once
#include "objects/screen/展示/展示角色.h"

// Hops towards the hero and bounces off him.
class 展示史莱姆 : public 展示角色 {
public:
	Vec2 跳跃速度{75, -230};
	int 撞击伤害 = 3;
	int 金币数 = 2;
	Res<Material> 消散;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(展示史莱姆, 展示角色, 跳跃速度, 撞击伤害, 金币数, 消散)

private:
	Task<> 跳跃();
	void 撞上(class 展示英雄& 英雄);
	void 碎裂();
	RoutineToken _动作;
};
