#pragma once
#include "engine/draw/material.h"
#include "engine/physics/moving_body.h"

class AnimationPlayer;
class ProgressBar;

struct 一击 {
	int 伤害 = 0;
	double 方向 = 1; // where it drives whom it hits: −1 to the left, 1 to the right
	bool 暴击 = false;
};

// What the hero and the slimes of the demo have in common: they stand on the ground, and a hit shows. The scene says
// what they look like; the fields below that name nodes are set there too.
class 展示角色 : public MovingBody {
public:
	Signal<展示角色&, 一击> 受伤;
	Signal<展示角色&> 倒下;

	int 最大生命 = 30;
	double 高度 = 40; // of his picture, for what appears over his head
	Ref<Node2D> 图形; // all that is seen of him but his shadow
	Ref<Node2D> 影;
	Ref<ProgressBar> 血条;
	Ref<AnimationPlayer> 动画;
	Res<Material> 闪白;

	int 生命() const { return _生命; }
	void 改变生命(int 变化);
	void 受击(一击 这击);

	void ready() override;
	FIELDS(展示角色, MovingBody, 最大生命, 高度, 图形, 影, 血条, 动画, 闪白)

protected:
	// Falls and moves for one fixed step; his shadow stays on the ground.
	void 移动(double delta);

private:
	int _生命 = 0;
	double _地面 = 0;
};
