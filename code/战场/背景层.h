#pragma once
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Camera;
class Parallax;

// The layer of boards behind the fighters. When the scene begins or the window changes its size, it checks for some
// frames that the background is visible and wide enough. Then it has the strips laid out again.
class 背景层 : public Node2D {
public:
	// If these are empty, they are searched for in the scene.
	Ref<Parallax> 视差背景层;
	Ref<Camera> 目标相机;
	int 视差最少重复次数 = 3;
	int 视差额外重复块数 = 4; // repeats in addition to those that cover the view
	int 尺寸变化恢复帧数 = 4;

	void enter() override;
	void exit() override;
	FIELDS(背景层, Node2D, 视差背景层, 目标相机, 视差最少重复次数, 视差额外重复块数, 尺寸变化恢复帧数)

private:
	void _request_resize_recovery();
	Task<> _run_resize_recovery();
	void _recover_background_layers();
	void _补足重复次数(Parallax& 视差层) const;

	RoutineToken _恢复请求; // token of the latest request, which cancels earlier ones
};
