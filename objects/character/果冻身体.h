#pragma once
#include "engine/tree/canvas_node.h"

class MovingBody;

// Makes a body look like jelly: it follows the pose of its clips with a small delay and overshoots it, becomes long in
// flight, and is flattened on landing. The picture's origin must be at its feet, so that scaling keeps it on the
// ground.
class 果冻身体 : public Node {
public:
	Ref<Node2D> 图形;
	Ref<Node2D> 影; // the shadow; stays on the ground when the body leaves it

	// --- The pose, animated by clips. In the air the speed decides the height instead.
	double 高度 = 1; // times the usual height
	double 离地 = 0; // px that the picture is lifted, for hops in which the body stays on the ground

	double 弹性 = 420, 阻尼 = 15; // stiffness in 1/s², damping in 1/s
	double 飞行拉长 = 0.0006;     // in flight the body gets longer by this share for each px/s up or down
	// On landing the body is flattened at the speed 落地压扁 × falling speed (px/s), limited to 最大压扁 (1/s).
	double 落地压扁 = 0.012, 最大压扁 = 11;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(果冻身体, Node, 图形, 影, 高度, 离地, 弹性, 阻尼, 飞行拉长, 落地压扁, 最大压扁)

private:
	void 留下影子();

	Ref<MovingBody> _身体;
	Vec2 _位置, _缩放{1, 1}, _影位置, _影缩放; // values from the scene
	double _现在 = 1, _速度 = 0, _下落速度 = 0, _大小 = 1;
	double _地面Y = 0;
	bool _在空中 = false;
};
