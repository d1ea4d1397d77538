#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/time/tween.h"

// Landing after a fall: a sound, a small hop, and graphics that are squashed for a moment.
class 落地部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// Call after the fighter was moved by code: the next fall is measured from here.
	void 重新起算();
	void 更新(bool 之前在地上, double 之前Y);
	bool 正在压扁() const { return _压扁.running(); }
	void 停止压扁() { _压扁.stop(); }

private:
	void 弹跳(double 高度);
	double _最高点Y = 0;
	Tween _压扁;
};
