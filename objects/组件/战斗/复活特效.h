#pragma once
#include "engine/tree/canvas_node.h"

class Particles;

// A burst of light around a revived hero. It moves with him and frees itself at the end.
class 复活特效 : public Node2D {
public:
	void 开始播放(); // further calls do nothing

	Ref<Particles> 爆发粒子;
	double 持续时间 = 4;
	Vec2 挂载偏移{0, -5};

	void enter() override { set_position(挂载偏移); }
	FIELDS(复活特效, Node2D, 爆发粒子, 持续时间, 挂载偏移)

private:
	bool _已开始 = false;
};
