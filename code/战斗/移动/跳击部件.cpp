/*
 * Sets the velocity of a leap once and leaves the flight to the physics. 更新 then waits for the
 * floor, which counts as a landing only after the fighter has been in the air or the grace time
 * has run out.
 */
#include "code/战斗/移动/移动部件组.h"
#include "engine/system/log.h"

static constexpr double JUMP_ATTACK_TAKEOFF_GRACE_TIME = 0.12;

void 跳击部件::开始(double 方向, double 水平速度, double 弹起速度, bool 倒退) {
	_全部.击退.解除锁定();
	_倒退 = 倒退;
	_进行中 = true;
	_已离地 = false;
	起跳(方向, 水平速度, 弹起速度);
}

void 跳击部件::反弹(double 方向, double 水平速度, double 弹起速度) {
	if (_进行中) 起跳(方向, 水平速度, 弹起速度);
}

void 跳击部件::起跳(double 方向, double 水平速度, double 弹起速度) {
	if (!_已离地) _离地宽限 = JUMP_ATTACK_TAKEOFF_GRACE_TIME;
	_水平速度 = std::abs(水平速度) * (方向 < 0 ? -1 : 1);
	// Upwards is negative, so min keeps the faster rise: -400 stays when 弹起速度 is -300, but a fall
	// at 100 becomes -300.
	身体().velocity = {_水平速度, std::min(身体().velocity.y, 弹起速度)};
	转向();
	_全部.走路摇晃.停止();
}

void 跳击部件::转向() {
	_全部.朝向.跟随(_水平速度, _倒退);
	_全部.朝向.应用();
}

void 跳击部件::结束并停下() {
	if (std::exchange(_进行中, false)) 身体().velocity.x = 0;
}

void 跳击部件::更新(double delta) {
	if (!_进行中) return;
	if (!身体().on_floor()) {
		_已离地 = true;
		return;
	}
	if (!_已离地) {
		_离地宽限 = std::max(_离地宽限 - delta, 0.0);
		// Just after take-off the body can still be on the floor; ending here would stop the leap
		// before it began.
		if (_离地宽限 > 0) return;
		写调试日志();
	}
	结束并停下();
}

void 跳击部件::写调试日志() const {
	if (get_field(身体(), "输出状态调试") != Value(true)) return;
	Vec2 位置 = 身体().world_position(), 速度 = 身体().velocity;
	log_info("[移动调试][%s] 跳击在地面上未成功离地，已强制结束。位置=(%g, %g) 速度=(%g, %g)", 身体().name().c_str(),
	         位置.x, 位置.y, 速度.x, 速度.y);
}
