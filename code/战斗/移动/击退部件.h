#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/object.h"

// Knockback: for a short time it decides the fighter's speed and may lift him off the floor. Other fighters whom he
// runs into are pushed with part of it.
class 击退部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	void 施加(double 方向, double 击退值, double 弹起倍率);
	void 施加定距(double 方向, double 击退距离, double 弹起倍率);
	void 施加牵引(double 方向, double 距离, double 弹起倍率);
	void 清除();
	// Ends the knockback, but keeps the body's velocity.
	void 解除锁定() { _剩余时间 = 0, _落地前锁定 = _已离地 = false; }

	bool 在锁定时间内() const { return _剩余时间 > 0; }
	bool 等待落地() const { return _落地前锁定; }
	bool 进行中() const { return 在锁定时间内() || 等待落地(); }
	// True while a fighter who can walk again still has speed left from the knockback.
	bool 惯性 = false;

	// --- In each step. 推进 returns the speed along x while the knockback decides it.
	std::optional<double> 推进(double delta);
	void 限制水平位移();
	void 更新落地锁定();

	// --- Passing knockback on to others
	void 冷却传力(double delta);
	void 传力(double 推动速度);
	bool 接收传力(double 方向, double 击退值, double 弹起倍率, MovingBody* 来源角色);
	double 体重() const;

private:
	BasicMoveNode* 可推动(Node& 碰到的, double 方向) const;

	double _剩余时间 = 0, _水平速度 = 0, _弹起倍率 = 1;
	bool _落地前锁定 = false, _已离地 = false, _传力 = true;
	struct 定距 {
		double 起始X, 方向, 距离;
	};
	std::optional<定距> _定距;
	struct 冷却 {
		ObjectId 来源;
		double 剩余;
	};
	std::vector<冷却> _传力冷却;
};
