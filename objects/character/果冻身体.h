#pragma once
#include "engine/tree/canvas_node.h"

class MovingBody;

// Makes somebody without bones look like it: he follows the pose that his clips give him a little late and swings past
// it, grows long in flight, and is flattened when he lands. His picture must stand on its own place.
class 果冻身体 : public Node {
public:
	Ref<Node2D> 图形;
	Ref<Node2D> 影; // stays on the ground when he leaves it

	// --- The pose, for clips. In the air he has one of his own.
	double 高度 = 1; // times his usual one
	double 离地 = 0; // of a hop that his body does not make

	double 弹性 = 420, 阻尼 = 15;           // 1/s², 1/s
	double 飞行拉长 = 0.0006;               // for each px/s up or down
	double 落地压扁 = 0.012, 最大压扁 = 11; // speeds of flattening: for each px/s of the fall, and the largest, 1/s

	void ready() override;
	void fixed(double delta) override;
	FIELDS(果冻身体, Node, 图形, 影, 高度, 离地, 弹性, 阻尼, 飞行拉长, 落地压扁, 最大压扁)

private:
	void 留下影子();

	Ref<MovingBody> _身体;
	Vec2 _位置, _缩放{1, 1}, _影位置, _影缩放; // as the scene has them
	double _现在 = 1, _速度 = 0, _下落速度 = 0, _大小 = 1;
	double _地面Y = 0;
	bool _在空中 = false;
};
