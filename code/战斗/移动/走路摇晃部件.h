#pragma once
#include "code/战斗/来源表.h"
#include "code/战斗/移动/移动部件.h"
#include "engine/time/tween.h"

// Rocks a walking fighter's graphics from side to side, with a footstep at each swing.
class 走路摇晃部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	void 更新();
	void 停止();
	bool 进行中() const { return _进行中; }
	// Restarts the sway if it is running, so that a new speed applies immediately.
	void 重新开始() {
		if (_进行中) 开始();
	}

	来源表 速度倍率来源{来源表::合成::相乘, 0.05};

private:
	bool 应摇晃() const;
	void 开始();

	bool _进行中 = false;
	Tween _摇晃; // the sway, or the return to the upright position
};
