#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/math.h"

class Collider;
class Node;

// Finds opponents: straight ahead with the fighter's ray, and all around in the area that his shots reach.
class 检测部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	void 准备();
	// Call after the fighter's ready(), which may change his role.
	void 开关范围();
	void 缩放范围();

	// Updates the ray and returns what it meets. Null if it meets nothing, or something for which 有效 is false.
	Collider* 看前方();
	bool 射程内有目标();
	// True for a living target, except the fighter himself and enemies through whom he passes.
	bool 有效(Node& 目标) const;

private:
	bool 近战敌人() const;
	void 错开射程();

	Vec2 _范围基础缩放{1, 1};
	double _范围倍率 = 1;
	double _射程 = 0; // px; only used for enemies who shoot
};
