#pragma once
#include "engine/core/fields.h"
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class PackedScene;
class StatusData;
class Timer;
class 敌人;
class 血怒特效;

// The settings of a rage. An enemy who can rage includes them among his own fields by mixed_in_fields.
struct 血怒字段 {
	double 血怒触发生命比例 = 0.5; // the rage begins below this share of the enemy's maximum health
	double 血怒敏捷倍率 = 2, 血怒暴击率倍率 = 2;
	double 血怒每秒自损 = 2, 血怒自损间隔 = 1; // health lost at each tick, and seconds between two ticks
	Ref<Timer> 血怒自损计时器;                 // without a timer the enemy loses no health
	Res<PackedScene> 血怒特效场景;
	Vec2 血怒特效偏移{0, -16};
	Res<StatusData> 血怒状态;

	STRUCT_FIELDS(血怒字段, 血怒触发生命比例, 血怒敏捷倍率, 血怒暴击率倍率, 血怒每秒自损, 血怒自损间隔, 血怒自损计时器,
	              血怒特效场景, 血怒特效偏移, 血怒状态)
};

// The rage of an enemy who has lost much health: he is quicker, has more critical hits and loses health until he dies.
class 血怒 {
public:
	Signal<> 爆发; // sent when the rage begins; the enemy's kind may add effects of its own

	// The rage changes the enemy's Stats under source ids that begin with `来源前缀`.
	血怒(敌人& 主人, 血怒字段& 设置, Id 来源前缀);
	void 准备(); // call in the enemy's ready(); the rage may begin from now on
	void 结束(); // call when the enemy dies or leaves; may be called again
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
