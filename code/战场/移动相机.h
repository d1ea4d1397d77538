#pragma once
#include "engine/draw/camera.h"

class InputEvent;

// The battle's camera. It follows the hero who walks in front. The player may look around with one finger or the mouse,
// and zoom with two fingers or the wheel. Some time after he has let go, the camera returns to the hero. A tap moves
// nothing.
//
// Input and following only set the position and zoom to which the camera goes. While the player drags, the camera goes
// there immediately, so that the view stays beneath his finger. At other times it goes a share of the remaining way in
// each frame.
class 移动相机 : public Camera {
public:
	// --- Where the camera may go
	// The path of a node: the view stays within the area of this node's pictures. If the path is empty, the camera's
	// sibling with the most pictures is used.
	std::string bounds_root_path;
	double min_zoom = 0.5, max_zoom = 1.2, 初始缩放 = 1;
	bool clamp_horizontal_to_bounds = true, clamp_vertical_to_bounds = true;
	bool clamp_while_following = false;
	// How far the player can move the view away from the hero; 0: no limit.
	double max_follow_target_horizontal_distance = 0, 跟随目标最大竖向距离 = 0;

	// --- Whom the camera follows
	std::string follow_target_path; // if set, this node is followed instead of the hero in front
	Id auto_follow_group_name = "主角色", enemy_group_name = "敌人";
	// Used at the beginning, if nobody in the group can be followed. The camera then follows the first node of this
	// class. If there is none, it follows the first node whose class name contains the keyword.
	Id fallback_follow_script_path = "主角色";
	std::string fallback_follow_script_keyword = "主角色";
	double follow_horizontal_offset = -180, follow_vertical_offset = 120; // px from the hero to the camera
	bool pause_auto_follow_while_dragging = true;
	bool pause_reacquire_when_enemy_visible = false;
	double auto_follow_resume_delay = 2, auto_follow_resume_speed = 4;

	// --- How the camera moves
	double move_smooth_speed = 10, zoom_smooth_speed = 12;
	double inertia_strength = 0.1, inertia_damping = 10.5;
	double 晃动恢复速度 = 8, 晃动强度上限 = 2;

	// --- Fingers and mouse
	bool enable_mouse_debug = true;
	double mouse_wheel_zoom_step = 0.08;
	double drag_pan_sensitivity = 1; // how far the view moves, as a share of the way that the finger has moved
	double drag_inertia_sensitivity = 0.62, drag_velocity_blend = 0.24;
	// Parts of the screen where a press does not move the view.
	bool 阻止底部技能区及以下滑屏 = true, 阻止人物面板区域滑屏 = true;
	bool 阻止头像框区域滑屏 = true, 阻止可交互界面区域滑屏 = true;
	double 底部技能区顶部额外偏移 = 0;

	void enter() override;
	void exit() override;
	void frame(double delta) override;
	void late_input(InputEvent& event) override;
	FIELDS(移动相机, Camera, bounds_root_path, min_zoom, max_zoom, 初始缩放, clamp_horizontal_to_bounds,
	       clamp_vertical_to_bounds, clamp_while_following, max_follow_target_horizontal_distance, 跟随目标最大竖向距离,
	       follow_target_path, auto_follow_group_name, enemy_group_name, fallback_follow_script_path,
	       fallback_follow_script_keyword, follow_horizontal_offset, follow_vertical_offset,
	       pause_auto_follow_while_dragging, pause_reacquire_when_enemy_visible, auto_follow_resume_delay,
	       auto_follow_resume_speed, move_smooth_speed, zoom_smooth_speed, inertia_strength, inertia_damping,
	       晃动恢复速度, 晃动强度上限, enable_mouse_debug, mouse_wheel_zoom_step, drag_pan_sensitivity,
	       drag_inertia_sensitivity, drag_velocity_blend, 阻止底部技能区及以下滑屏, 阻止人物面板区域滑屏,
	       阻止头像框区域滑屏, 阻止可交互界面区域滑屏, 底部技能区顶部额外偏移)

private:
	void 刷新布局();
	void 晃动(double 强度);
	void 更新晃动(double delta);
	void 对齐像素(Vec2 走过, double delta);

	// --- Following
	Node2D* 获取跟随目标(); // also stores him in _follow_target; null if there is nobody
	Node2D* 寻找备用目标() const;
	Vec2 跟随偏移() const { return {follow_horizontal_offset, follow_vertical_offset}; }
	Vec2 跟随点(const Node2D& 目标) const { return 目标.drawn_position() + 跟随偏移(); }
	void 锁定(const Node2D& 目标);
	void 跟随(double delta);
	bool 有敌人可见() const;

	// --- Bounds
	void 刷新内容边界();
	bool 需要限制();
	Vec2 限制视野(Vec2 位置, double 缩放);
	Vec2 限制距离(Vec2 位置);
	Vec2 限制位置(Vec2 位置, double 缩放);
	double 限制缩放(double 缩放) const { return std::clamp(缩放, min_zoom, max_zoom); }

	// --- Fingers and mouse
	// One finger, the mouse, or two fingers with their distance.
	struct 握法 {
		Vec2 中心;
		double 距离 = 0;
	};
	bool 正在拖动() const { return _已拖开 && (_is_mouse_dragging || !_touch_positions.empty()); }
	void 处理触摸(const InputEvent& event);
	void 处理鼠标(const InputEvent& event);
	握法 手指握法() const;
	void 握住(const 握法& 新的);
	void 拖动(const 握法& 新的, Vec2 速度);
	void 缩放于(Vec2 屏幕位置, double 倍率);
	bool 是否阻止滑屏(Vec2 屏幕位置) const;

	Vec2 _target_position;
	double _target_zoom_value = 1;
	Vec2 _pan_velocity; // the speed at which the view glides on after a drag
	std::optional<Rect> _content_rect;
	double _晃动强度 = 0;

	Ref<Node2D> _follow_target;
	Vec2 _last_follow_offset;
	double _follow_resume_delay_left = 0;
	bool _is_reacquiring_follow = false, _已首次锁定 = false;

	// The fingers that move the view. Fingers that were put down on a blocked part of the screen are left out.
	std::map<int, Vec2> _touch_positions;
	bool _is_mouse_dragging = false;
	bool _已拖开 = false; // true once the fingers have moved too far for a tap; reset when the next gesture begins
	握法 _握法;           // where the fingers were when the view last followed them
};
