#pragma once
#include "code/战斗/敌人.h"
#include "code/战斗/穿过对手.h"
#include "code/战斗/血怒.h"

class 武器;

// A boss, the giant among the goblins. Now and then he leaps onto the nearest hero and bounces back; hits don't
// interrupt a leap. In his rage he no longer leaps, but strikes faster and loses health, and only fire and armour
// breaks hurt him. If he is caught between the two heroes, he enters again from the right.
class 哥布林巨人 : public 敌人, public 血怒字段 {
public:
	哥布林巨人();
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	bool 有承伤裁决() const override { return _血怒.进行中(); }
	double 裁决最终承伤(const Record& 攻击数据, const HitResult& 结果, double 候选伤害) override;
	void 处理造成角色击杀(Node& 被击杀角色, const Record& 攻击数据, const HitResult& 结果) override;
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	bool 启用夹位自动重新进场 = true;
	double 夹位重新进场等待时间 = 4;

	// --- The leap, in s, px and px/s
	double 跳击冷却 = 8; // he also waits this long before his first leap
	double 跳击伤害倍率 = 1.5, 跳击击退值 = 1000;
	double 跳击最高点 = 24; // px above the start or end of the leap, whichever is higher
	double 跳击最大水平速度 = 900, 跳击额外命中半径 = 12;
	double 跳击反弹水平速度 = 120, 跳击反弹高度 = 5;
	Ref<武器> 跳击伤害武器; // the leap's damage is based on this weapon's; without a weapon the leap hurts nobody
	Res<PackedScene> 跳击命中特效场景;

	// --- Effects of his rage, in addition to those in 血怒字段
	double 血怒攻击间隔倍率 = 0.6;
	int 血怒连击数 = 4;
	double 血怒击杀回血比例 = 0.05; // he heals this share of his maximum health when he kills a hero

	void ready() override;
	void fixed(double delta) override;
	void exit() override;
	FIELDS(哥布林巨人, 敌人, 启用夹位自动重新进场, 夹位重新进场等待时间, 跳击冷却, 跳击伤害倍率, 跳击击退值, 跳击最高点,
	       跳击最大水平速度, 跳击额外命中半径, 跳击反弹水平速度, 跳击反弹高度, 跳击伤害武器, 跳击命中特效场景,
	       血怒攻击间隔倍率, 血怒连击数, 血怒击杀回血比例)

protected:
	void _进入控制状态表现() override;

private:
	enum class 跳击状态枚举 : std::uint8_t { 待机, 跳击中, 反弹中 };

	bool 夹位重新进场(double delta);
	bool 被夹住() const;

	bool 尝试跳击();
	void 推进跳击();
	bool 跳击命中(Vec2 起点, Vec2 终点);
	void 开始反弹();
	void 结束跳击();

	void 血怒爆发();
	void 放下一切(); // called when he dies or leaves the tree

	跳击状态枚举 _跳击状态 = 跳击状态枚举::待机;
	double _跳击冷却剩余时间 = 0, _夹位时间 = 0;
	Ref<HurtBox> _跳击目标受击框;
	Vec2 _跳击上一帧位置;
	double _跳击方向 = 1;
	bool _跳击已结算 = false;
	穿过对手 _穿过对手{*this};
	血怒 _血怒{*this, *this, "goblin_giant_blood_rage"};
};
