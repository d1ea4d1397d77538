#pragma once
#include "engine/core/fields.h"
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class PackedScene;
class StatusData;
class Timer;
class 敌人;
class 血怒特效;

// The settings of a rage. An enemy who has one takes them as fields of his own, by mixed_in_fields.
struct 血怒字段 {
	double 血怒触发生命比例 = 0.5; // below this share of his health
	double 血怒敏捷倍率 = 2, 血怒暴击率倍率 = 2;
	double 血怒每秒自损 = 2, 血怒自损间隔 = 1; // health for each tick, and seconds between them
	Ref<Timer> 血怒自损计时器;                 // without one he doesn't bleed
	Res<PackedScene> 血怒特效场景;
	Vec2 血怒特效偏移{0, -16};
	Res<StatusData> 血怒状态;

	STRUCT_FIELDS(血怒字段, 血怒触发生命比例, 血怒敏捷倍率, 血怒暴击率倍率, 血怒每秒自损, 血怒自损间隔, 血怒自损计时器,
	              血怒特效场景, 血怒特效偏移, 血怒状态)
};

// Comes over an enemy who has lost so much of his health: he is quicker, hits harder and bleeds, until he dies of it.
class 血怒 {
public:
	Signal<> 爆发; // for what else his kind gains by it

	// Its sources for his numbers begin with the prefix.
	血怒(敌人& 主人, 血怒字段& 设置, Id 来源前缀);
	void 准备(); // in his ready(): from now on it may come
	void 结束(); // when he dies or leaves; as often as wanted
	bool 进行中() const { return _进行中; }

private:
	void 检查(double 血量, double 最大血量);
	void 开始();
	void 自损();

	敌人& _主人;
	血怒字段& _设置;
	Id _敏捷来源, _暴击来源;
	Ref<血怒特效> _特效;
	bool _进行中 = false;
};
