#pragma once
#include "engine/physics/area.h"
#include "objects/screen/展示/展示角色.h"

// Walks to the right, and strikes when somebody stands in his way. What he does is one routine at a time; how it looks,
// and when his blade hits, stands in the clips of his scene.
class 展示英雄 : public 展示角色 {
public:
	double 步速 = 70;
	int 攻击力 = 11, 攻击浮动 = 2;
	double 暴击率 = 0.25;
	Ref<Area> 攻击范围;

	// In place of whatever he does now.
	void 旋风斩();
	// Called by his clips, at the moment in which the blade has come round.
	void 出手();

	void ready() override;
	void fixed(double delta) override;
	FIELDS(展示英雄, 展示角色, 步速, 攻击力, 攻击浮动, 暴击率, 攻击范围)

private:
	Task<> 前进();
	Task<> 旋转();

	double _想走 = 0; // the speed that he is getting to
	RoutineToken _动作;
};
