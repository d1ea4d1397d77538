#pragma once
#include "code/战斗/圣域.h"
#include "code/战斗/敌人.h"

class Timer;

// Raises holy ground around himself once, when his health drops below half. It heals him several times, even while he
// is stunned.
class 骑士守卫 : public 敌人 {
public:
	bool 是否已释放圣域() const { return _圣域已释放; }
	bool 是否正在圣域() const { return _圣域.进行中(); }
	int 获取圣域已恢复次数() const { return _圣域.已恢复次数(); }

	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	double 圣域触发血量比例 = 0.5;
	double 圣域单次恢复比例 = 0.1; // each heal restores this share of his maximum health
	double 圣域恢复间隔 = 3;       // seconds between two heals; the first heal comes immediately
	int 圣域总恢复次数 = 4;
	Res<PackedScene> 圣域特效场景;
	Vec2 圣域特效偏移{0, -18};
	Ref<Timer> 圣域计时器; // without a timer he is healed only once

	void ready() override;
	FIELDS(骑士守卫, 敌人, 圣域触发血量比例, 圣域单次恢复比例, 圣域恢复间隔, 圣域总恢复次数, 圣域特效场景, 圣域特效偏移,
	       圣域计时器)

private:
	void 检查血量(double 血量, double 最大血量);

	bool _圣域已释放 = false;
	圣域 _圣域;
};
