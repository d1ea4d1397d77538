#pragma once
#include "engine/core/resource.h"

class Node2D;
class PackedScene;
class Stats;
class Timer;
class 圣域特效;

// Holy ground under a fighter, which heals him several times. The owner must call 恢复一次 right after 展开, and again
// at each timeout of the timer that was passed to 展开. Without a timer the fighter is healed only once.
class 圣域 {
public:
	struct 设置 {
		double 单次恢复比例 = 0.1; // share of the fighter's maximum health
		double 恢复间隔 = 3;
		int 总恢复次数 = 3;
		Res<PackedScene> 特效场景;
		Vec2 特效偏移;
	};
	void 展开(Node2D& 主人, Timer* 计时器, const 设置& 新的);
	double 恢复一次(); // returns the health gained; the last healing also ends the holy ground
	void 结束(bool 快速结束 = false);
	bool 进行中() const { return _进行中; }
	int 已恢复次数() const { return _已恢复次数; }

private:
	设置 _设置;
	Ref<Stats> _属性;
	Ref<Timer> _计时器;
	Ref<圣域特效> _特效;
	int _已恢复次数 = 0;
	bool _进行中 = false;
};
