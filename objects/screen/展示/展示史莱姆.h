#pragma once
#include "objects/screen/展示/展示角色.h"

// Hops towards his target and bounces off it.
class 展示史莱姆 : public 展示角色 {
public:
	Vec2 跳跃速度{75, -230};
	int 撞击伤害 = 3;
	int 金币数 = 2;
	Res<Material> 消散;
	Ref<展示角色> 目标;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(展示史莱姆, 展示角色, 跳跃速度, 撞击伤害, 金币数, 消散)

private:
	Task<> 跳跃();
	void 撞上目标();
	void 碎裂();
	double 离开目标() const; // −1 to the left, 1 to the right
	RoutineToken _动作;
};
