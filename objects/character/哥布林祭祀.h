#pragma once
#include "code/战斗/喷火.h"
#include "code/战斗/敌人.h"

class Timer;

// A boss with a staff. As his health falls he gains new skills: a breath of fire, warriors who come to his help, and
// orbs in quick succession. After the first hit that hurts him he takes less damage for a while.
class 哥布林祭祀 : public 敌人, public 喷火字段 {
public:
	哥布林祭祀();
	bool 是否正在连发() const { return _正在连发; }

	double 裁决最终承伤(const Record& 攻击数据, const HitResult& 结果, double 候选伤害) override;
	bool 有承伤裁决() const override { return true; }
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	// Each skill is unlocked at a share of his health. The timers are nodes of his scene; a skill without its timer is
	// never used.

	// --- Fire: once when it is unlocked, then whenever a hero is near
	double 喷火解锁生命比例 = 0.8;
	double 喷火接近距离 = 120, 喷火接近纵向容差 = 48; // px
	double 喷火灼烧时间 = 3;
	Ref<Timer> 喷火冷却计时器, 喷火动作计时器;

	// --- Warriors, in waves
	double 召唤解锁生命比例 = 0.6;
	double 召唤间隔 = 5;
	int 召唤轮数 = 5, 每轮召唤数量 = 2;
	Res<PackedScene> 哥布林战士场景;
	Vec2 召唤缩放{3, 3};
	Ref<Timer> 召唤间隔计时器;

	// --- Orbs
	double 连发解锁生命比例 = 0.3;
	int 连发法球数量 = 4;
	double 连发法球间隔 = 0.3, 连发冷却 = 6;
	Ref<Timer> 连发间隔计时器, 连发冷却计时器;

	// --- Less damage after the first hit
	double 首次受击伤害倍率 = 0.5, 首次受击减伤时间 = 5;
	Ref<Timer> 首次受击减伤计时器;

	void ready() override;
	void exit() override;
	void fixed(double delta) override;
	FIELDS(哥布林祭祀, 敌人, 喷火解锁生命比例, 喷火接近距离, 喷火接近纵向容差, 喷火灼烧时间, 喷火冷却计时器,
	       喷火动作计时器, 召唤解锁生命比例, 召唤间隔, 召唤轮数, 每轮召唤数量, 哥布林战士场景, 召唤缩放, 召唤间隔计时器,
	       连发解锁生命比例, 连发法球数量, 连发法球间隔, 连发冷却, 连发间隔计时器, 连发冷却计时器, 首次受击伤害倍率,
	       首次受击减伤时间, 首次受击减伤计时器)

private:
	void _on_priest_health_changed(double 当前血量, double 最大血量);
	bool 尝试动作();
	void 结束动作();

	// --- While he breathes fire or shoots orbs, he stands still and makes no normal attacks
	void 锁定动作();
	void 解锁动作();
	double 面向英雄();

	bool 近处有英雄() const;
	void 开始喷火();
	void 结束喷火();

	void 召唤一轮();
	void 召唤战士(int 序号);

	bool 开始连发();
	void 发射法球();
	void 结束连发();

	bool _喷火已解锁 = false, _首次喷火待触发 = false, _正在喷火 = false;
	bool _召唤已解锁 = false, _首轮召唤待触发 = false;
	int _已召唤轮数 = 0;
	bool _连发已解锁 = false, _正在连发 = false;
	int _已发射法球 = 0;
	bool _已受首击 = false;
};
