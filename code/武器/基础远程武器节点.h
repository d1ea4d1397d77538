#pragma once
#include "code/武器/攻击目标.h"
#include "code/武器/武器摆位.h"
#include "engine/system/random.h"

class Area;
class Collider;
class Shape;
enum class 远程武器类别枚举 : std::uint8_t;

// Makes a bow or a staff shoot. It chooses a target and plays one of the weapon's clips. Halfway through the clip it
// launches a projectile, which flies by itself from then on.
class 基础远程武器节点 : public 武器摆位 {
public:
	Signal<const 目标数据&> 投射物已发射; // the target, and the point at which it aims

	基础远程武器节点() { 自动挂到持有者图形节点 = false; }

	bool 手动开始攻击() override;
	void 停止攻击并重置() override;
	bool 自行索敌() const override { return true; }
	bool 是否有可攻击目标() override { return _pick_attack_target().has_value(); }
	void 设置优先目标提供者(Ref<优先目标提供者> 提供者) override { _优先目标提供者 = 提供者; }

	// --- For enemies who also shoot outside of their normal attacks. Each _fire_projectile() launches one projectile.
	void _fire_projectile(bool 保留已设定瞄准点 = false);
	void 当前攻击重置();
	void 当前攻击目标设定(const 目标数据& 目标) { _当前目标 = 目标; }
	std::optional<目标数据> _pick_attack_target();
	// Aims at `对象`. Empty if it is the holder himself, or if the holder is a ranger and `对象` is dead.
	std::optional<目标数据> _build_target_payload(Node2D* 对象);

	// --- For the ranger's skills
	bool 是否持有弓() const;
	Record 获取弓技能基础快照() const; // the attack data of an arrow if it were shot now; empty without a bow
	Vec2 获取技能箭发射位置() const;
	static std::optional<Vec2> 获取技能箭瞄准位置(const HurtBox* 受击区域);
	Res<PackedScene> 获取箭矢尾迹场景() const;
	Node2D* 获取当前普攻目标() const; // null if there is none

	远程武器类别枚举 远程武器类别{};
	远程职业类型枚举 远程职业类型 = 远程职业类型枚举::射手;
	// If these are empty, they are found below the holder and the weapon.
	Ref<Node2D> 发射点;
	Ref<Area> 远程攻击范围;

	double 投射物缩放倍率 = 2.5;
	double 默认射击延迟 = 0, 近距离平射距离 = 56; // used for weapons that don't set these two values

	// --- How arrows fly, in px, px/s and s
	double 箭矢期望水平速度 = 520;
	double 箭矢最短飞行时间 = 0.12, 箭矢最长飞行时间 = 0.75;
	double 箭矢近距平直距离 = 72; // up to this distance arrows fly straight; the farther the target, the higher the arc
	double 箭矢最大抛高 = 54, 箭矢抛高距离比例 = 0.16;
	double 箭矢落地停留时间 = 2, 箭矢淡出时间 = 0.45;
	std::uint32_t 箭矢地面检测遮罩 = 1;
	double 箭矢兜底地面Y = 390;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(基础远程武器节点, 武器摆位, 远程武器类别, 远程职业类型, 发射点, 远程攻击范围, 投射物缩放倍率, 默认射击延迟,
	       近距离平射距离, 箭矢期望水平速度, 箭矢最短飞行时间, 箭矢最长飞行时间, 箭矢近距平直距离, 箭矢最大抛高,
	       箭矢抛高距离比例, 箭矢落地停留时间, 箭矢淡出时间, 箭矢地面检测遮罩, 箭矢兜底地面Y)

private:
	// --- Targets
	template <class 条件> std::optional<目标数据> 最近目标(条件 符合);
	Collider* 射线碰到();
	目标数据 瞄准(HurtBox* 受击区域, Node2D* 位置节点);
	std::optional<目标数据> 重新瞄准();
	bool 可射击(const HurtBox* 受击区域, const Node2D* 位置节点) const;

	// --- Attacks
	void 攻击动画结束(Id 动画名);
	投射物配置 发射配置(const 目标数据& 目标);
	void 添加箭矢弹道(投射物配置& 配置) const;
	bool 是否平射(Vec2 起点, Vec2 落点);
	Record 攻击数据() const;
	Task<> 放弦后拉弦(Vec2 位置);

	Random _随机; // own random generator for aiming, so that shots don't change the random numbers of other code
	Ref<优先目标提供者> _优先目标提供者;
	bool _游侠 = false;

	Id _攻击动画; // empty between attacks
	std::int64_t _攻击编号 = 0;
	bool _已发射 = false;
	std::optional<目标数据> _当前目标;
	double _射击延迟剩余时间 = 0;
};
