#pragma once
#include "engine/draw/camera.h"

class 主角色;

// The battle's camera: it follows a hero, the warrior as long as he is up.
class 移动相机 : public Camera {
public:
	Id auto_follow_group_name = "主角色";
	double follow_horizontal_offset = -180, follow_vertical_offset = 120; // its place, from the hero's
	double move_smooth_speed = 10;                                        // how much of its way it makes in a second

	void frame(double delta) override;
	FIELDS(移动相机, Camera, auto_follow_group_name, follow_horizontal_offset, follow_vertical_offset,
	       move_smooth_speed)

private:
	Node2D* 获取跟随目标();

	Ref<主角色> _跟随目标;
	bool _已锁定 = false; // it has found somebody, and gone to its place at once
};
