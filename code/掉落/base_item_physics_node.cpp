/*
 * Moves the parent body by gravity, drag and bounces until it has lain still long enough, then
 * turns its own steps off and hangs the body under its support. Both speed setters go through
 * 唤醒物理, which undoes this: the body returns to the parent it had in ready() and the rest time
 * starts anew. Waking doesn't lift 暂停物理, since _已暂停 is never reset.
 */
#include "code/掉落/base_item_physics_node.h"
#include "engine/physics/moving_body.h"
#include "engine/system/log.h"

DEFINE_FIELDS(BaseItemPhysicsNode, field_range("局内物品缩放倍率", 0.1, 10), field_range("基础重力", 0, 6000),
              field_range("最大下落速度", 0, 6000), field_range("空中水平阻力", 0, 5000),
              field_range("地面摩擦", 0, 5000), field_range("稳定速度阈值", 0, 300), field_range("地面法线阈值", 0, 1))

struct BaseItemPhysicsNode::重量参数 {
	// Shares of the arrival speed that are kept when bouncing off ground, wall and ceiling.
	double 地面反弹系数, 墙面反弹系数, 顶部反弹系数;
	double 最小反弹速度; // px/s; slower things don't bounce. Must be more than gravity adds in one step, or things at
	                     // rest would tremble
	double 稳定判定时间;
	double 重力倍率;
	double 落地保留; // share of the speed along the ground that a bounce keeps
};

const BaseItemPhysicsNode::重量参数& BaseItemPhysicsNode::参数() const {
	// One row for each 重量类型, in the order of the enum, which is the index. Heavier things bounce
	// less, fall faster and settle sooner.
	static constexpr 重量参数 表[] = {{0.74, 0.48, 0.32, 24, 0.72, 0.82, 0.92},
	                                  {0.52, 0.36, 0.22, 42, 0.42, 1, 0.82},
	                                  {0.34, 0.26, 0.16, 58, 0.28, 1.18, 0.68},
	                                  {0.2, 0.18, 0.1, 76, 0.18, 1.36, 0.52},
	                                  {0.08, 0.1, 0.04, 96, 0.1, 1.56, 0.34}};
	return 表[std::size_t(物品重量)];
}

void BaseItemPhysicsNode::ready() {
	auto 身体 = dynamic_cast<MovingBody*>(parent());
	set_fixed_enabled(身体 && 启动时启用物理);
	if (!身体) return log_warning("[物品物理] %s 必须是移动身体的子节点。", path().c_str());
	_身体 = *身体;
	_原父节点 = 身体->parent();
	if (应用局内物品缩放) 身体->set_scale({局内物品缩放倍率, 局内物品缩放倍率});
}

void BaseItemPhysicsNode::设置初始速度(Vec2 速度) {
	唤醒物理();
	// Set after waking, which looks up _身体 if need be.
	if (_身体) _身体->velocity = 速度;
}

void BaseItemPhysicsNode::施加额外速度(Vec2 速度) {
	唤醒物理();
	if (_身体) _身体->velocity += 速度;
}

void BaseItemPhysicsNode::唤醒物理() {
	// `_身体` is still null if the item is thrown before it enters the world.
	if (!_身体) _身体 = dynamic_cast<MovingBody*>(parent());
	if (!_身体) return;
	回到原父节点();
	_已休眠 = false;
	_稳定时间 = 0;
	_支撑 = nullptr;
	set_fixed_enabled(!_已暂停);
}

void BaseItemPhysicsNode::暂停物理() {
	if (!_身体) return;
	_已暂停 = true;
	回到原父节点();
	_身体->velocity = {};
	set_fixed_enabled(false);
}

void BaseItemPhysicsNode::回到原父节点() {
	if (_原父节点.alive() && _身体->parent() != _原父节点.get()) _身体->reparent(*_原父节点);
}

void BaseItemPhysicsNode::fixed(double delta) {
	if (!_身体 || _已休眠 || _已暂停) return;
	auto& 速度 = _身体->velocity;
	// Bounces are computed from the speed of arrival, so it is kept before gravity and slide()
	// change it.
	Vec2 碰撞前速度 = 速度;
	速度.y = std::min(速度.y + 基础重力 * 参数().重力倍率 * delta, 最大下落速度);
	速度.x = move_toward(速度.x, 0, (_身体->on_floor() ? 地面摩擦 : 空中水平阻力) * delta);
	// 反弹 finds the support anew in each step; an old one must not let a falling item rest.
	_支撑 = nullptr;
	_身体->slide();
	反弹(碰撞前速度);

	bool 静止 = _支撑 && _身体->on_floor() && 速度.length() <= 稳定速度阈值;
	// A single step of movement starts the waiting time again.
	_稳定时间 = 静止 ? _稳定时间 + delta : 0;
	if (静止 && _稳定时间 >= 参数().稳定判定时间) 立即休眠();
}

void BaseItemPhysicsNode::反弹(Vec2 碰撞前速度) {
	auto& 重量 = 参数();
	auto& 速度 = _身体->velocity;
	auto [横, 纵] = 碰撞前速度;
	for (auto& 接触 : _身体->contacts()) {
		// y points down, so the normal of a floor has a negative y.
		if (接触.normal.y < -地面法线阈值) {
			// Something that may move isn't recorded, so an item lying on it doesn't fall asleep
			// by itself.
			if (接触.who && 接触.who->stands_firm()) _支撑 = 接触.who;
			bool 弹起 = 纵 > 重量.最小反弹速度;
			// An item of weight 轻 that lands at 500 leaves at -260 and keeps 0.82 of its sideways
			// speed. At 42 or less it stays down.
			速度.y = 弹起 ? -纵 * 重量.地面反弹系数 : 0;
			if (弹起) 速度.x *= 重量.落地保留;
		} else if (接触.normal.y > 地面法线阈值)
			速度.y = 纵 < -重量.最小反弹速度 ? -纵 * 重量.顶部反弹系数 : 0;
		else if (std::abs(接触.normal.x) > 地面法线阈值)
			速度.x = std::abs(横) > 重量.最小反弹速度 ? -横 * 重量.墙面反弹系数 : 0;
	}
}

void BaseItemPhysicsNode::立即休眠() {
	if (!_身体) return;
	_身体->velocity = {};
	set_fixed_enabled(false);
	if (!std::exchange(_已休眠, true)) 已稳定();
	// A handler of 已稳定 may have woken the item; waking clears _支撑, so nothing is attached then.
	if (!稳定后附着到StaticBody || !_支撑) return;
	if (避免附着到循环地面 && _支撑->stored(循环地面标记)) return;
	defer([this] { 附着到支撑(); });
}

void BaseItemPhysicsNode::附着到支撑() {
	// The item may have been woken or picked up since this call was deferred.
	if (!_已休眠 || _已暂停 || !_支撑.alive() || _身体->parent() == _支撑.get()) return;
	_身体->reparent(*_支撑);
}
