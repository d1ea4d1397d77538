#include "code/战场/移动相机.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/game.h"
#include "engine/system/random.h"
#include "engine/ui/input_event.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(移动相机, field_range("min_zoom", 0.1, 3), field_range("max_zoom", 0.1, 3),
              field_range("初始缩放", 0.1, 3), field_range("max_follow_target_horizontal_distance", 0, 10000),
              field_range("跟随目标最大竖向距离", 0, 10000), field_range("follow_horizontal_offset", -2000, 2000),
              field_range("follow_vertical_offset", -2000, 2000), field_range("auto_follow_resume_delay", 0, 5),
              field_range("auto_follow_resume_speed", 0.1, 20), field_range("move_smooth_speed", 1, 20),
              field_range("zoom_smooth_speed", 1, 20), field_range("inertia_strength", 0.01, 1),
              field_range("inertia_damping", 0.1, 30), field_range("晃动恢复速度", 1, 30),
              field_range("晃动强度上限", 0.5, 4), field_range("mouse_wheel_zoom_step", 0.01, 0.5),
              field_range("drag_pan_sensitivity", 0.1, 1), field_range("drag_inertia_sensitivity", 0.1, 1),
              field_range("drag_velocity_blend", 0.01, 1), field_range("底部技能区顶部额外偏移", -200, 200))

namespace {
constexpr double 最小除数 = 0.001;
constexpr double 停止滑行速度 = 5, 回位距离 = 2;
constexpr double 起拖距离 = 10; // design pixels; a finger that moves less than this only taps

// Returns which share of the remaining way the camera moves in `delta` seconds, whatever the frame rate.
double 份额(double 速率, double delta) { return 1 - std::exp(-速率 * delta); }

bool 可跟随(const Node2D* 节点) {
	auto 角色 = dynamic_cast<const 主角色*>(节点);
	return 节点 && !(角色 && 角色->是否等待休息站复活());
}

bool 可见(const Control* 控件) { return 控件 && !控件->freeing() && 控件->visible_in_tree(); }
}

void 移动相机::enter() {
	if (min_zoom > max_zoom) std::swap(min_zoom, max_zoom);
	set_current(true);
	_target_position = world_position();
	_target_zoom_value = 限制缩放(初始缩放);
	zoom = {_target_zoom_value, _target_zoom_value};
	_last_follow_offset = 跟随偏移();
	tree()->view_resized.connect(*this, [this] { defer([this] { 刷新布局(); }); });
	defer([this] { 刷新布局(); });
	if (auto 游戏 = singleton<Game>(*this)) 游戏->相机震动.connect(*this, &移动相机::晃动);
}

void 移动相机::exit() {
	if (auto 游戏 = singleton<Game>(*this)) 游戏->相机震动.disconnect(*this, &移动相机::晃动);
}

void 移动相机::frame(double delta) {
	_target_zoom_value = 限制缩放(_target_zoom_value);
	bool 偏移已变 = std::exchange(_last_follow_offset, 跟随偏移()) != 跟随偏移();
	if (偏移已变 || (!_已首次锁定 && !正在拖动()))
		if (auto 目标 = 获取跟随目标()) 锁定(*目标);

	if (!正在拖动()) _target_position += _pan_velocity * delta;
	_pan_velocity = lerp(_pan_velocity, Vec2{}, 份额(inertia_damping, delta));
	if (_pan_velocity.length() < 停止滑行速度) _pan_velocity = {};
	跟随(delta);

	// While the player drags, and while the view glides on afterwards, there is no smoothing.
	const bool 随手 = 正在拖动() || _pan_velocity != Vec2{};
	auto 走过 = [&](double 速率) { return 随手 ? 1 : 份额(速率, delta); };
	const Vec2 以前 = world_position();
	_target_position = 限制视野(_target_position, _target_zoom_value);
	zoom = lerp(zoom, Vec2{_target_zoom_value, _target_zoom_value}, 走过(zoom_smooth_speed));
	set_world_position(限制视野(lerp(以前, _target_position, 走过(move_smooth_speed)), zoom.x));
	对齐像素(world_position() - 以前, delta);
	更新晃动(delta);
}

// Called when the window has changed its size, and when the scene has just been built.
void 移动相机::刷新布局() {
	刷新内容边界();
	_target_zoom_value = 限制缩放(_target_zoom_value);
	zoom = {_target_zoom_value, _target_zoom_value};
	if (auto 目标 = 获取跟随目标(); 目标 && !正在拖动())
		锁定(*目标);
	else
		_target_position = 限制位置(_target_position, _target_zoom_value);
}

// --- Shakes

void 移动相机::晃动(double 强度) { _晃动强度 = std::min(_晃动强度 + std::max(强度, 0.0), 晃动强度上限); }

void 移动相机::更新晃动(double delta) {
	auto 随机 = [&] { return _晃动强度 > 0 ? tree()->random().real(-_晃动强度, _晃动强度) : 0; };
	shake.x = 随机();
	shake.y = 随机();
	_晃动强度 = move_toward(_晃动强度, 0, 晃动恢复速度 * delta);
}

// Aligns the picture to whole pixels while the camera comes to rest.
void 移动相机::对齐像素(Vec2 走过, double delta) {
	constexpr double 开始 = 20, 完成 = 4; // design pixels a second
	if (delta > 0) on_pixels = std::clamp((开始 - 走过.length() * zoom.x / delta) / (开始 - 完成), 0.0, 1.0);
}

// --- Following

Node2D* 移动相机::获取跟随目标() {
	if (!follow_target_path.empty())
		if (auto 指定 = find<Node2D>(follow_target_path); 可跟随(指定)) return (_follow_target = 指定).get();
	if (auto 原有 = _follow_target.alive(); 可跟随(原有)) return 原有;
	for (Node2D& 候选 : 全队<Node2D>(*tree(), auto_follow_group_name))
		if (可跟随(&候选)) return (_follow_target = 候选).get();
	// When all are down, the view stays where the last hero has died: another one may lie thousands of px behind.
	return (_follow_target = _已首次锁定 ? nullptr : 寻找备用目标()).get();
}

// Finds a hero to begin with, even one who waits to be revived.
Node2D* 移动相机::寻找备用目标() const {
	const Node& 场景 = tree()->current_scene() ? *tree()->current_scene() : tree()->root();
	auto 第一个 = [&](auto 符合) {
		auto 是目标 = [&](Node& 节点) { return dynamic_cast<Node2D*>(&节点) && 符合(节点.class_info()); };
		return static_cast<Node2D*>(场景.first(是目标, Node::Order::DepthFirst, true));
	};
	auto 类 = ClassInfo::find(fallback_follow_script_path);
	Node2D* 找到 = 类 ? 第一个([&](const ClassInfo& 信息) { return 信息.is(*类); }) : nullptr;
	if (!找到 && !fallback_follow_script_keyword.empty())
		找到 = 第一个([&](const ClassInfo& 信息) {
			return 信息.name.text().find(fallback_follow_script_keyword) != std::string_view::npos;
		});
	if (找到 && !auto_follow_group_name.empty()) 找到->join_group(auto_follow_group_name);
	return 找到;
}

void 移动相机::锁定(const Node2D& 目标) {
	_follow_resume_delay_left = 0;
	_is_reacquiring_follow = false;
	_已首次锁定 = true;
	_pan_velocity = {};
	_target_position = 限制视野(跟随点(目标), _target_zoom_value);
}

void 移动相机::跟随(double delta) {
	if (pause_auto_follow_while_dragging) {
		if (正在拖动()) {
			_follow_resume_delay_left = auto_follow_resume_delay;
			_is_reacquiring_follow = true;
			return;
		}
		if (pause_reacquire_when_enemy_visible && _is_reacquiring_follow && 有敌人可见()) return;
		if (_follow_resume_delay_left > 0) {
			_follow_resume_delay_left = std::max(_follow_resume_delay_left - delta, 0.0);
			return;
		}
	}
	auto 目标 = 获取跟随目标();
	if (!目标) return;
	const Vec2 终点 = 跟随点(*目标);
	if (!_is_reacquiring_follow) {
		_target_position = 终点;
		_pan_velocity = {};
		return;
	}
	const double 步 = 份额(auto_follow_resume_speed, delta);
	_target_position = lerp(_target_position, 终点, 步);
	_pan_velocity = lerp(_pan_velocity, Vec2{}, 步);
	_is_reacquiring_follow = _target_position.distance_to(终点) > 回位距离;
}

bool 移动相机::有敌人可见() const {
	return 在场者<Node2D>(*tree(), enemy_group_name, false).矩形内(visible_area()).第一个();
}

// --- Bounds

void 移动相机::刷新内容边界() {
	_content_rect.reset();
	if (!parent()) return;
	auto 图片数 = [](Node& 分支) {
		int 数量 = 0;
		分支.each([&](Node& 节点) { 数量 += dynamic_cast<PictureBox*>(&节点) != nullptr; }, true);
		return 数量;
	};
	Node* 根 = bounds_root_path.empty() ? nullptr : find(bounds_root_path);
	for (int 最多 = -1; Node * 邻居 : !根 ? parent()->children() : std::span<Node* const>()) {
		const int 数量 = 邻居 == this ? -1 : 图片数(*邻居);
		if (数量 <= 最多) continue;
		最多 = 数量;
		根 = 邻居;
	}
	(根 ? 根 : parent())
	    ->each(
	        [&](Node& 节点) {
		        auto 图片 = dynamic_cast<PictureBox*>(&节点);
		        if (!可见(图片)) return;
		        const Rect 范围 = 图片->world_transform().bounds({{}, 图片->size()});
		        _content_rect = _content_rect ? _content_rect->merged(范围) : 范围;
	        },
	        true);
}

bool 移动相机::需要限制() {
	if (!_content_rect) return false;
	return clamp_while_following || 正在拖动() || !(_follow_target.alive() || 获取跟随目标());
}

// The camera's place for this frame. The player can drag it only within limits, but a followed hero may lead it
// anywhere.
Vec2 移动相机::限制视野(Vec2 位置, double 缩放) {
	if (需要限制()) return 限制位置(位置, 缩放);
	return _is_reacquiring_follow ? 限制距离(位置) : 位置;
}

Vec2 移动相机::限制距离(Vec2 位置) {
	const double 横向 = max_follow_target_horizontal_distance, 竖向 = 跟随目标最大竖向距离;
	auto 目标 = 横向 > 0 || 竖向 > 0 ? 获取跟随目标() : nullptr;
	if (!目标) return 位置;
	const Vec2 中心 = 目标->drawn_position();
	if (横向 > 0) 位置.x = std::clamp(位置.x, 中心.x - 横向, 中心.x + 横向);
	if (竖向 > 0) 位置.y = std::clamp(位置.y, 中心.y - 竖向, 中心.y + 竖向);
	return 位置;
}

Vec2 移动相机::限制位置(Vec2 位置, double 缩放) {
	位置 = 限制距离(位置);
	if (!_content_rect) return 位置;
	const Vec2 半个视野 = tree()->view_size() * 0.5 / std::max(缩放, 最小除数);
	auto 限制 = [](double 值, double 起点, double 终点, double 半) {
		return 起点 + 半 > 终点 - 半 ? (起点 + 终点) / 2 : std::clamp(值, 起点 + 半, 终点 - 半);
	};
	const Vec2 起点 = _content_rect->position, 终点 = _content_rect->end();
	if (clamp_horizontal_to_bounds) 位置.x = 限制(位置.x, 起点.x, 终点.x, 半个视野.x);
	if (clamp_vertical_to_bounds) 位置.y = 限制(位置.y, 起点.y, 终点.y, 半个视野.y);
	return 位置;
}

// --- Fingers and mouse

void 移动相机::late_input(InputEvent& event) {
	if (!event.pointer()) return;
	if (event.touch)
		处理触摸(event);
	else if (enable_mouse_debug && _touch_positions.empty())
		处理鼠标(event);
}

void 移动相机::处理触摸(const InputEvent& event) {
	_is_mouse_dragging = false;
	const int 手指 = event.finger;
	switch (event.kind) {
	case InputEvent::Kind::Press:
		if (是否阻止滑屏(event.position)) return;
		if (_touch_positions.empty()) _已拖开 = false;
		_touch_positions[手指] = event.position;
		return 握住(手指握法());
	case InputEvent::Kind::Release:
		if (_touch_positions.erase(手指) && !_touch_positions.empty()) 握住(手指握法());
		return;
	case InputEvent::Kind::Move:
		if (!_touch_positions.contains(手指)) return;
		_touch_positions[手指] = event.position;
		return 拖动(手指握法(), event.velocity);
	default: return;
	}
}

void 移动相机::处理鼠标(const InputEvent& event) {
	switch (event.kind) {
	case InputEvent::Kind::Press:
		if (!event.main_button()) return;
		_is_mouse_dragging = !是否阻止滑屏(event.position);
		_已拖开 = false;
		return 握住({event.position});
	case InputEvent::Kind::Release:
		if (event.main_button()) _is_mouse_dragging = false;
		return;
	case InputEvent::Kind::Move:
		if (_is_mouse_dragging) 拖动({event.position}, event.velocity);
		return;
	case InputEvent::Kind::Wheel:
		if (event.wheel.y != 0) 缩放于(event.position, std::pow(1 + mouse_wheel_zoom_step, event.wheel.y));
		return;
	default: return;
	}
}

// At most two fingers are used: those with the lowest ids.
移动相机::握法 移动相机::手指握法() const {
	const Vec2 一 = _touch_positions.begin()->second;
	if (_touch_positions.size() == 1) return {一};
	const Vec2 二 = std::next(_touch_positions.begin())->second;
	return {(一 + 二) * 0.5, 一.distance_to(二)};
}

void 移动相机::握住(const 握法& 新的) {
	_握法 = 新的;
	_pan_velocity = {};
}

void 移动相机::拖动(const 握法& 新的, Vec2 速度) {
	const Vec2 移动 = 新的.中心 - _握法.中心;
	if (!_已拖开) {
		if (std::max(移动.length(), std::abs(新的.距离 - _握法.距离)) < 起拖距离) return;
		_已拖开 = true;
		_target_position = world_position();
		_target_zoom_value = zoom.x;
	}
	const bool 双指 = 新的.距离 > 0;
	const double 缩放 = std::max(_target_zoom_value, 最小除数);
	_target_position -= 移动 * (双指 ? 1 : drag_pan_sensitivity) / 缩放;
	if (双指 && _握法.距离 > 0) 缩放于(新的.中心, 新的.距离 / _握法.距离);
	_target_position = 限制位置(_target_position, _target_zoom_value);
	_握法 = 新的;
	if (双指) return;
	const Vec2 滑行 = -速度 * drag_inertia_sensitivity / 缩放 * inertia_strength;
	_pan_velocity = lerp(_pan_velocity, 滑行, drag_velocity_blend);
}

// Zooms so that whatever lies under `屏幕位置` stays there.
void 移动相机::缩放于(Vec2 屏幕位置, double 倍率) {
	const Vec2 离中心 = 屏幕位置 - tree()->view_size() * 0.5;
	const double 以前 = std::max(_target_zoom_value, 最小除数);
	_target_zoom_value = 限制缩放(_target_zoom_value * 倍率);
	const double 现在 = std::max(_target_zoom_value, 最小除数);
	_target_position = 限制位置(_target_position + 离中心 / 以前 - 离中心 / 现在, _target_zoom_value);
}

bool 移动相机::是否阻止滑屏(Vec2 屏幕位置) const {
	auto 场景 = tree()->current_scene();
	if (!场景) return false;
	auto 查找 = [&](Id 名称) { return object_cast<Control>(场景->first(名称, Order::DepthFirst, true)); };
	auto 含有 = [&](const Control* 控件) { return 可见(控件) && 控件->screen_rect().contains(屏幕位置); };
	if (阻止底部技能区及以下滑屏)
		if (auto 技能面板 = 查找("技能面板节点");
		    可见(技能面板) && 屏幕位置.y >= 技能面板->screen_rect().position.y + 底部技能区顶部额外偏移)
			return true;
	if (阻止人物面板区域滑屏 && 含有(查找("人物面板节点"))) return true;
	if (阻止头像框区域滑屏) {
		auto 头像框 = 查找("人物头像框");
		if (含有(头像框 ? 头像框 : 查找("人物图像框"))) return true;
	}
	if (!阻止可交互界面区域滑屏) return false;
	auto 挡住 = [&](Node& 节点) {
		auto 控件 = object_cast<Control>(&节点);
		return 控件 && 控件->pointer_mode != PointerMode::Ignore && 含有(控件);
	};
	return 场景->first(挡住, Order::DepthFirst, true) != nullptr;
}
