#pragma once
#include "code/战斗/移动/移动部件.h"

// A leap: the fighter is thrown forward and up, and gravity brings him down. The leap ends when he lands. If he never
// leaves the floor, it ends after a moment.
class 跳击部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	void 开始(double 方向, double 水平速度, double 弹起速度, bool 倒退);
	void 反弹(double 方向, double 水平速度, double 弹起速度);
	// Ends the leap, but keeps the body's velocity.
	void 结束() { _进行中 = false; }
	void 结束并停下();
	bool 进行中() const { return _进行中; }
	double 水平速度() const { return _水平速度; }
	void 转向(); // turns the fighter into the direction of his flight
	void 更新(double delta);

private:
	void 起跳(double 方向, double 水平速度, double 弹起速度);
	void 写调试日志() const;

	bool _进行中 = false, _已离地 = false, _倒退 = false;
	double _水平速度 = 0, _离地宽限 = 0;
};
