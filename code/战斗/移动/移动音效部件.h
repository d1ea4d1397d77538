#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/id.h"

// The sounds of a moving fighter.
class 移动音效部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	// True if the fighter's name or kind contains "史莱姆".
	bool 是史莱姆() const;
	void 脚步() const;
	void 落地(double 高度) const;
	// Slimes squelch at regular intervals while they move, whether they sway or not.
	void 史莱姆移动(double delta);

private:
	void 播放(Id 音效, double 音量, int 间隔毫秒) const;
	double _史莱姆剩余 = 0; // seconds to the next sound
};
