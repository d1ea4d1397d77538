#pragma once
#include "code/战斗/喷火.h"
#include "code/战斗/战斗层.h"
#include "code/武器/攻击目标.h"
#include "engine/time/tween.h"
#include "objects/character/状态敌人.h"
#include "objects/character/紫菱龙阶段.h"

class Area;
class 撞击尾迹特效;

// A boss, a dragon without a weapon. It breathes fire at heroes within its range, charges at those who come closer, and
// bites a hero right in front of it. While a hero stands there, it breathes no fire. Every hit that does damage
// interrupts it. Sizes are px in the world, since its scene isn't scaled.
class 紫菱龙 : public 状态敌人, public 喷火字段, public 紫菱龙阶段字段 {
public:
	enum State : int { 前进, 喷火, 撞击, 普通攻击, 受伤, 死亡 };

	紫菱龙() : 状态敌人(受伤, 死亡) {}
	// Makes the current bite hit. Further calls during the same bite do nothing.
	void 动作普通攻击命中();
	// Called by 紫菱龙阶段.
	void 进入半血();
	using 状态敌人::写调试日志;

	// If these are empty, the ranges are the children "远程攻击范围" and "撞击检测线", and the whole picture of the
	// dragon counts as its head.
	Ref<Area> 远程攻击范围; // how far it breathes fire
	Ref<Ray> 撞击检测射线;  // how far it charges
	Ref<Node2D> 头部视觉节点;
	std::uint32_t 攻击遮罩 = layers::HeroHurtBoxes; // the layers that its fire hits

	double 半血前灼烧时间 = 3, 半血后灼烧时间 = 5;

	// --- The charge. It ends 撞击停止距离 before its target.
	double 撞击冷却 = 10, 撞击伤害 = 24, 撞击击退值 = 220;
	double 撞击最大距离 = 132, 撞击停止距离 = 18, 撞击位移时间 = 0.22;
	Res<PackedScene> 撞击尾迹特效场景;

	// --- The bite
	double 普通攻击冷却 = 1, 普通攻击伤害 = 14, 普通攻击击退值 = 95;
	double 普通攻击命中时间 = 0.12, 普通攻击动作时间 = 0.34;
	// how far the head moves in a bite, and the most that is allowed
	Vec2 普攻视觉位移{8, -1}, 普攻视觉最大位移{64, 64};
	bool 普攻视觉使用旋转 = false;
	double 头部晃动角度 = 12; // degrees
	Vec2 普攻烟雾偏移{24, -14};
	bool 普攻烟雾使用目标中点 = false; // true: the smoke appears halfway between the dragon and its target
	Res<PackedScene> 普攻烟雾特效场景;

	void ready() override;
	void exit() override;
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(紫菱龙, 状态敌人, 远程攻击范围, 撞击检测射线, 头部视觉节点, 攻击遮罩, 半血前灼烧时间, 半血后灼烧时间,
	       撞击冷却, 撞击伤害, 撞击击退值, 撞击最大距离, 撞击停止距离, 撞击位移时间, 撞击尾迹特效场景, 普通攻击冷却,
	       普通攻击伤害, 普通攻击击退值, 普通攻击命中时间, 普通攻击动作时间, 普攻视觉位移, 普攻视觉最大位移,
	       普攻视觉使用旋转, 头部晃动角度, 普攻烟雾偏移, 普攻烟雾使用目标中点, 普攻烟雾特效场景)

protected:
	int 选择状态(int state) override;
	void 中断动作() override;
	void 死亡时() override;
	void 播放死亡音效() const override;
	bool _should_play_idle_animation() const override;
	std::string 状态名称(int state) const override;

private:
	// --- Current targets
	std::optional<目标数据> 射线目标(Ray* 射线);
	std::optional<目标数据> 前方目标() { return 射线目标(敌人检测射线.get()); }
	std::optional<目标数据> 撞击目标();
	bool 射程内有目标();
	bool 近战起手完成(); // whether the wait before a charge or bite at a new target is over
	std::uint32_t 获取攻击遮罩() const;
	double 攻击方向() const;
	void 撞击射线转向();

	// --- Actions
	void 开始动作(State 哪个, double 时间, const 目标数据& 目标 = {});
	void 结束动作(int 哪个); // called when the state of this action is left
	void 开始喷火();
	void 停止喷火音效(bool 有尾音);
	void 开始撞击();
	void 推进撞击();
	void 开始普通攻击();
	void 头部前探();
	HitResult 击中目标(double 基础伤害, double 击退值);

	struct 动作 {
		double 剩余时间 = 0, 时间 = 0;
		Ref<HurtBox> 目标受击框;
		Ref<Node2D> 目标位置节点;
		bool 已命中 = false;
	} _动作;
	double _喷火冷却剩余时间 = 0, _撞击冷却剩余时间 = 0, _普通攻击冷却剩余时间 = 0;
	double _撞击起点X = 0, _撞击终点X = 0;
	Vec2 _撞击射线基础目标;
	Ref<撞击尾迹特效> _撞击尾迹;
	Ref<Node> _喷火循环音效;
	Tween _头部补间;
	Vec2 _头部基础位置;
	double _头部基础旋转 = 0;
	紫菱龙阶段 _阶段{*this, *this};
};
ENUM_NAMES(紫菱龙::State, 前进, 喷火, 撞击, 普通攻击, 受伤, 死亡)
