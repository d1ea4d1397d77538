#include "code/战斗/在场.h"
#include "code/战斗/移动/移动部件组.h"

static constexpr double 身后容差 = 4; // px; fighters further behind aren't pushed

void 击退部件::施加(double 方向, double 击退值, double 弹起倍率) {
	节点().通知受击攻击冷却暂停();
	_全部.跳击.结束();
	double 弹起速度 = 节点().受击弹起速度 * std::max(弹起倍率, 0.0);
	_剩余时间 = 节点().受击控制锁定时间;
	_水平速度 = std::abs(击退值) * (方向 < 0 ? -1 : 1);
	_弹起倍率 = std::max(弹起倍率, 0.0);
	_落地前锁定 = 弹起速度 < 0;
	_已离地 = false;
	_定距.reset();
	_传力 = 惯性 = true;
	身体().velocity.y = std::min(身体().velocity.y, 弹起速度);
	_全部.走路摇晃.停止();
}

void 击退部件::施加定距(double 方向, double 击退距离, double 弹起倍率) {
	// The fighter slows down during the knockback. So his starting speed must be high enough to cover the whole
	// distance in time.
	double 距离 = std::abs(击退距离), 时间 = std::max(节点().受击控制锁定时间, 0.01);
	double 速度 = 距离 > 0 ? (距离 + 节点().受击减速 * 时间 * 时间 / 2) / 时间 : 0;
	施加(方向, 速度, 弹起倍率);
	_定距 = {身体().world_position().x, 方向 < 0 ? -1.0 : 1.0, 距离};
}

void 击退部件::施加牵引(double 方向, double 距离, double 弹起倍率) {
	施加定距(方向, 距离, 弹起倍率);
	_传力 = false;
}

void 击退部件::清除() {
	解除锁定();
	_水平速度 = 0;
	_弹起倍率 = 1;
	_定距.reset();
	惯性 = false;
}

std::optional<double> 击退部件::推进(double delta) {
	if (!在锁定时间内()) return {};
	_剩余时间 = std::max(_剩余时间 - delta, 0.0);
	return std::exchange(_水平速度, move_toward(_水平速度, 0, 节点().受击减速 * delta));
}

void 击退部件::限制水平位移() {
	if (!_定距) return;
	Vec2 位置 = 身体().world_position();
	if ((位置.x - _定距->起始X) * _定距->方向 < _定距->距离) {
		if (!进行中()) _定距.reset(); // something has stopped the fighter before the full distance
		return;
	}
	身体().set_world_position({_定距->起始X + _定距->距离 * _定距->方向, 位置.y});
	身体().velocity.x = 0;
	清除();
}

void 击退部件::更新落地锁定() {
	if (!_落地前锁定) return;
	if (!身体().on_floor())
		_已离地 = true;
	else if (_已离地 || !在锁定时间内())
		_落地前锁定 = _已离地 = false;
}

void 击退部件::冷却传力(double delta) {
	for (auto& 一个 : _传力冷却) 一个.剩余 -= delta;
	std::erase_if(_传力冷却, [](auto& 一个) { return 一个.剩余 <= 0; });
}

void 击退部件::传力(double 推动速度) {
	double 最小值 = 节点().最小传递击退值, 速度 = std::abs(推动速度), 方向 = 推动速度 > 0 ? 1 : -1;
	if (!_传力 || !节点().启用受击碰撞传力 || 速度 < 最小值) return;
	for (auto& 碰撞 : 身体().contacts()) {
		auto 碰到的 = 碰撞.who.get();
		auto 对方 = 碰到的 ? 可推动(*碰到的, 方向) : nullptr;
		if (!对方) continue;
		double 重量比 = std::clamp(体重() / 对方->获取碰撞传力权重(), 0.35, 1.85);
		double 传递 = 速度 * 节点().受击碰撞传力比例 * 重量比;
		if (传递 < 最小值) continue;
		// The fighter loses speed only if he has really pushed the other one. If every contact cost speed, fighters who
		// fly one behind the other would slow each other down to a stop.
		if (!对方->接收受击碰撞传力(方向, 传递, _弹起倍率 * 节点().受击碰撞弹起继承比例, &身体())) continue;
		_水平速度 = std::copysign(std::max(std::abs(_水平速度) - 传递 * 节点().受击碰撞自损比例, 0.0), _水平速度);
		if (std::abs(_水平速度) < 最小值 / 2) return;
	}
}

BasicMoveNode* 击退部件::可推动(Node& 碰到的, double 方向) const {
	auto 对方 = 碰到的.child<BasicMoveNode>("Basic_move_node");
	// The body may belong to a part of a fighter, such as a shield.
	if (!对方 && 碰到的.parent()) 对方 = 碰到的.parent()->child<BasicMoveNode>("Basic_move_node");
	auto 对方身体 = 对方 ? 对方->获取身体() : nullptr;
	if (!对方身体 || 对方身体 == &身体() || !_全部.互撞过滤.双向许可(*对方身体)) return nullptr;
	if (!仍存活(对方身体)) return nullptr;
	bool 在身后 = (对方身体->world_position().x - 身体().world_position().x) * 方向 < -身后容差;
	return 在身后 ? nullptr : 对方;
}

bool 击退部件::接收传力(double 方向, double 击退值, double 弹起倍率, MovingBody* 来源角色) {
	if (!节点().启用受击碰撞传力 || 击退值 < 节点().最小传递击退值 || 来源角色 == &身体()) return false;
	if (在锁定时间内() && _水平速度 * 方向 >= 击退值) return false; // this fighter already flies faster
	if (来源角色) {
		ObjectId 来源 = 来源角色->object_id();
		if (std::ranges::find(_传力冷却, 来源, &冷却::来源) != _传力冷却.end()) return false;
		_传力冷却.push_back({来源, std::max(节点().同源传力冷却, 0.01)});
	}
	施加(方向, 击退值, 弹起倍率);
	return true;
}

double 击退部件::体重() const {
	return std::max(_全部.按体型(节点().小型碰撞权重, 节点().中型碰撞权重, 节点().大型碰撞权重), 0.1);
}
